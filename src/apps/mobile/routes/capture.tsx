import { NotYetScreen } from '../src/shell/NotYetScreen'

export default function CaptureScreen() {
  return <NotYetScreen name="capture.title" />
}
