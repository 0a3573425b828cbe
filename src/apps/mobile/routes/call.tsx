import { NotYetScreen } from '../src/shell/NotYetScreen'

export default function CallScreen() {
  return <NotYetScreen name={{ en: 'Call', ru: 'Звонок' }} />
}
