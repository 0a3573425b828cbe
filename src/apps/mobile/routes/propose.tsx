export { ProposeScreen as default } from '../src/tasks/propose/ProposeScreen'
