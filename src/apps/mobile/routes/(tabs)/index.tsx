import { NotYetScreen } from '../../src/shell/NotYetScreen'

export default function ChatScreen() {
  return <NotYetScreen name="one.title" />
}
