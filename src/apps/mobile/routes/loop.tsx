import { NotYetScreen } from '../src/shell/NotYetScreen'

export default function LoopModal() {
  return <NotYetScreen name="loop.title" />
}
