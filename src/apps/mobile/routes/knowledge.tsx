import { NotYetScreen } from '../src/shell/NotYetScreen'

export default function KnowledgeScreen() {
  return <NotYetScreen name="knowledge.title" />
}
