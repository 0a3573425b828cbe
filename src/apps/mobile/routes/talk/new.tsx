export { NewConversationScreen as default } from '../../src/talk/list/NewConversationScreen'
