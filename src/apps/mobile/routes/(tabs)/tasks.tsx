import { NotYetScreen } from '../../src/shell/NotYetScreen'

export default function TasksScreen() {
  return <NotYetScreen name="task.title" />
}
