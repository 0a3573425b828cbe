import { NotYetScreen } from '../../src/shell/NotYetScreen'

export default function NewConversationScreen() {
  return <NotYetScreen name="talk.new.title" />
}
