import { NotYetScreen } from '../src/shell/NotYetScreen'

export default function DevicesScreen() {
  return <NotYetScreen name="nav.devices" />
}
