export { ConverseScreen as default } from '../src/voice/handsFree/ConverseScreen'
