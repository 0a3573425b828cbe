import { NotYetScreen } from '../src/shell/NotYetScreen'

export default function ListenOverlayScreen() {
  return <NotYetScreen name="listen.listening" />
}
