import { NotYetScreen } from '../src/shell/NotYetScreen'

export default function TermScreen() {
  return <NotYetScreen name="term.title" />
}
