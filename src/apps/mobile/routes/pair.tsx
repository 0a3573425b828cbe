export { PairScreen as default } from '../src/session/PairScreen'
