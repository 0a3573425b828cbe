export { CallScreen as default } from '../src/calls/screens/CallScreen'
