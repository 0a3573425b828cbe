import { NotYetScreen } from '../src/shell/NotYetScreen'

export default function FilesScreen() {
  return <NotYetScreen name="files.title" />
}
