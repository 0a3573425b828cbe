export { ChatScreen as default } from '../../src/home/ChatScreen'
