import { NotYetScreen } from '../src/shell/NotYetScreen'

export default function BokoStoreScreen() {
  return <NotYetScreen name="nav.bokostore" />
}
