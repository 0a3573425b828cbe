import { useEffect } from 'react'
import { useRouteParams } from '../../controls/frame/useRouteParams'
import { loadKnowledge } from '../embedding'
import { LibraryView } from './LibraryView'
import { PassageView } from './PassageView'

interface KnowledgeScreenProps {
  /** Told of a chat model that is downloaded from here: the chat must go on using it after a restart. */
  onChooseModel(id: string): void
}

export function KnowledgeScreen({ onChooseModel }: KnowledgeScreenProps) {
  const { doc, ord } = useRouteParams('doc', 'ord')
  useEffect(() => void loadKnowledge(), [])
  return doc ? (
    <PassageView key={`${doc}:${ord}`} docId={doc} ord={Number(ord)} />
  ) : (
    <LibraryView onChooseModel={onChooseModel} />
  )
}
