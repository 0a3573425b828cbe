import { NotYetScreen } from '../../src/shell/NotYetScreen'

export default function AddSurfaceScreen() {
  return <NotYetScreen name="surface.add" />
}
