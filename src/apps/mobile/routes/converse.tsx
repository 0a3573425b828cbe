import { NotYetScreen } from '../src/shell/NotYetScreen'

export default function ConverseScreen() {
  return <NotYetScreen name="converse.title" />
}
