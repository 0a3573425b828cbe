import { NotYetScreen } from '../src/shell/NotYetScreen'

export default function CalendarScreen() {
  return <NotYetScreen name="cal.title" />
}
