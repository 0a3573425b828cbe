export { BokoScreen as default } from '../../src/pet/BokoScreen'
