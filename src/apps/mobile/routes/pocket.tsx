import { NotYetScreen } from '../src/shell/NotYetScreen'

export default function PocketScreen() {
  return <NotYetScreen name={{ en: 'Pocket', ru: 'Pocket' }} />
}
