export { ShowScreen as default } from '../src/conversation/show/ShowScreen'
