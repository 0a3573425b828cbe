import { NotYetScreen } from '../../src/shell/NotYetScreen'

export default function MachinesScreen() {
  return <NotYetScreen name="one.dock.machines" />
}
