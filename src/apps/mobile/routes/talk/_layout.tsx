export { TalkLayout as default } from '../../src/talk/TalkLayout'
