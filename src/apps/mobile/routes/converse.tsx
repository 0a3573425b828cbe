export { ConverseScreen as default } from '../src/conversation/handsFree/ConverseScreen'
