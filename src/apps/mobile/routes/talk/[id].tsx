export { TalkConversationScreen as default } from '../../src/talk/conversation/TalkConversationScreen'
