import { NotYetScreen } from '../src/shell/NotYetScreen'

export default function ShowScreen() {
  return <NotYetScreen name="show.title" />
}
