export { BokoStoreScreen as default } from '../src/marketplace/BokoStoreScreen'
