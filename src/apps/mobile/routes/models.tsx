import { NotYetScreen } from '../src/shell/NotYetScreen'

export default function ModelsScreen() {
  return <NotYetScreen name="models.title" />
}
