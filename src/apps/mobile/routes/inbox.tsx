import { NotYetScreen } from '../src/shell/NotYetScreen'

export default function InboxScreen() {
  return <NotYetScreen name="nav.inbox" />
}
