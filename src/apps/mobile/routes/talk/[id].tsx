import { NotYetScreen } from '../../src/shell/NotYetScreen'

export default function TalkConversationScreen() {
  return <NotYetScreen name={{ en: 'Conversation', ru: 'Переписка' }} />
}
