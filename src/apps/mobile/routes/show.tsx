export { ShowScreen as default } from '../src/voice/show/ShowScreen'
