import { NotYetScreen } from '../src/shell/NotYetScreen'

export default function PocketHostScreen() {
  return <NotYetScreen name={{ en: 'Pocket host', ru: 'Pocket host' }} />
}
