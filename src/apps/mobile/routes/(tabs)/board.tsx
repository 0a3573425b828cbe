import { NotYetScreen } from '../../src/shell/NotYetScreen'

export default function BoardScreen() {
  return <NotYetScreen name="tab.board" />
}
