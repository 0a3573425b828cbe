export { TalkFindScreen as default } from '../../src/talk/find/TalkFindScreen'
