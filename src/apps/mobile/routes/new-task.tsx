import { NotYetScreen } from '../src/shell/NotYetScreen'

export default function NewTaskScreen() {
  return <NotYetScreen name="task.new.title" />
}
