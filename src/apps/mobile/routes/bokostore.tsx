export { BokoStoreScreen as default } from '../src/store/BokoStoreScreen'
