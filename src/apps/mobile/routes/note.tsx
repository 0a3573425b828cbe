import { NotYetScreen } from '../src/shell/NotYetScreen'

export default function NoteScreen() {
  return <NotYetScreen name="note.title" />
}
