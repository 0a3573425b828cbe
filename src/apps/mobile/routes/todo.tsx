import { NotYetScreen } from '../src/shell/NotYetScreen'

export default function TodoScreen() {
  return <NotYetScreen name="todo.title" />
}
