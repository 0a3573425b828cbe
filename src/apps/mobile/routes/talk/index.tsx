export { TalkListScreen as default } from '../../src/talk/list/TalkListScreen'
