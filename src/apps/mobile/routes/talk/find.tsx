import { NotYetScreen } from '../../src/shell/NotYetScreen'

export default function TalkFindScreen() {
  return <NotYetScreen name="talk.find.title" />
}
