import { NotYetScreen } from '../src/shell/NotYetScreen'

export default function LibraryScreen() {
  return <NotYetScreen name={{ en: 'Library', ru: 'Library' }} />
}
