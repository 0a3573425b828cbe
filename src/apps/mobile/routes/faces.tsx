import { NotYetScreen } from '../src/shell/NotYetScreen'

export default function FacesScreen() {
  return <NotYetScreen name="faces.title" />
}
