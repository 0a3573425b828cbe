import { NotYetScreen } from '../../src/shell/NotYetScreen'

export default function ZavivEdodScreen() {
  return <NotYetScreen name="ht.title" />
}
