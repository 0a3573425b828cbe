import { NotYetScreen } from '../src/shell/NotYetScreen'

export default function AiAccountsScreen() {
  return <NotYetScreen name={{ en: 'AI accounts', ru: 'AI-аккаунты' }} />
}
