export { PultScreen as default } from '../src/pults/PultScreen'
