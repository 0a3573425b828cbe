export { PocketHostScreen as default } from '../src/pocket/screens/PocketHostScreen'
