import { NotYetScreen } from '../src/shell/NotYetScreen'

export default function PultsScreen() {
  return <NotYetScreen name="nav.pults" />
}
