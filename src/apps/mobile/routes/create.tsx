import { NotYetScreen } from '../src/shell/NotYetScreen'

export default function CreateModal() {
  return <NotYetScreen name="create.title" />
}
