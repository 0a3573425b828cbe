import { NotYetScreen } from '../../src/shell/NotYetScreen'

export default function RunsScreen() {
  return <NotYetScreen name="sess.title" />
}
