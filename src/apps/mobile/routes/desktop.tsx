import { NotYetScreen } from '../src/shell/NotYetScreen'

export default function DesktopScreen() {
  return <NotYetScreen name="nav.desktop" />
}
