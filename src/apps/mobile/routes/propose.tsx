export { ProposeScreen as default } from '../src/propose/ProposeScreen'
