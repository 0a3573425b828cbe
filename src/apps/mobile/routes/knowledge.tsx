/*
 * Passes the knowledge screen the chat execution's `setPhoneModel` as its callback for a chosen
 * model.
 */
import { useChatExecution } from '../src/chatTarget/chatExecution'
import { KnowledgeScreen } from '../src/knowledge/screen/KnowledgeScreen'

export default function KnowledgeRoute() {
  return <KnowledgeScreen onChooseModel={useChatExecution().setPhoneModel} />
}
