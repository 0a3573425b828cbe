export { PultsScreen as default } from '../src/pults/PultsScreen'
