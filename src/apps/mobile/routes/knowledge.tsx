import { KnowledgeScreen } from '../src/library/screen/KnowledgeScreen'
import { useChatExecution } from '../src/where/chatExecution'

export default function KnowledgeRoute() {
  return <KnowledgeScreen onChooseModel={useChatExecution().setPhoneModel} />
}
