import { NotYetScreen } from '../src/shell/NotYetScreen'

export default function LimitsScreen() {
  return <NotYetScreen name={{ en: 'AI limits', ru: 'Лимиты AI' }} />
}
