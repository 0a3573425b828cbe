export { PocketScreen as default } from '../src/pocket/screens/PocketScreen'
