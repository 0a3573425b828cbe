import { NotYetScreen } from '../src/shell/NotYetScreen'

export default function CanvasScreen() {
  return <NotYetScreen name="nav.canvas" />
}
