import { NotYetScreen } from '../src/shell/NotYetScreen'

export default function TaskScreen() {
  return <NotYetScreen name={{ en: 'Task', ru: 'Задача' }} />
}
