import { NotYetScreen } from '../../src/shell/NotYetScreen'

export default function TalkListScreen() {
  return <NotYetScreen name="talk.title" />
}
