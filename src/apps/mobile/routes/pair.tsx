export { PairScreen as default } from '../src/pairing/PairScreen'
