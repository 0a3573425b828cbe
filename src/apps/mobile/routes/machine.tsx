import { NotYetScreen } from '../src/shell/NotYetScreen'

export default function MachineScreen() {
  return <NotYetScreen name="conn.title" />
}
