import { NotYetScreen } from '../src/shell/NotYetScreen'

export default function SupportRoute() {
  return <NotYetScreen name="support.title" />
}
