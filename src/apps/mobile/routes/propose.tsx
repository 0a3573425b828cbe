import { NotYetScreen } from '../src/shell/NotYetScreen'

export default function ProposeScreen() {
  return <NotYetScreen name="rlm.title" />
}
