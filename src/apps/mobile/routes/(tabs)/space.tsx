import { NotYetScreen } from '../../src/shell/NotYetScreen'

export default function CanvasTab() {
  return <NotYetScreen name="nav.sharedCanvas" />
}
