/*
 * Lists the models that can run on the phone and lets the person download, use or delete them.
 * Model and download state comes from the shared store, the chat's choice comes in as a prop, and
 * only the pending confirmation and the free space are held here. Actions go out to the store or
 * the chat, and the cards redraw from what comes back. Where models are unavailable, the list is
 * still shown with a different lead text.
 */
import { useEffect, useState } from 'react'
import { Note } from '../controls/cards/cardParts'
import { leaveScreen } from '../controls/frame/leaveScreen'
import { Screen } from '../controls/frame/Screen'
import { useToast } from '../controls/sheets/useToast'
import { Caption, Hint } from '../controls/Txt'
import { currentAppOrigin } from '../service/origins'
import {
  installLocalModel,
  type LocalLLMState,
  localFreeDisk,
  localLLMStore,
  refreshStoreModels,
  removeLocalModelById,
  useLocalLLM,
  useLocalModels,
} from './localLLM'
import { ModelCard } from './ModelCard'
import { gigabytes } from './modelSpec'
import { useModelsCopy } from './modelsCopy'

/** Where the chat runs. The chat is built on the models, so the route hands this in. */
interface ChatChoice {
  target: string
  phoneModel: string
  setTarget(target: 'phone'): void
  setPhoneModel(id: string): void
}

/**
 * Reads the free space on mount and again when the phase or the number of installed models
 * changes; other store updates do not touch the disk. Null means it is unknown, and the caption is
 * then left out. The effect returns the store's unsubscribe function as its cleanup.
 */
function useFreeDisk(): number | null {
  const [free, setFree] = useState(localFreeDisk)
  useEffect(
    () =>
      localLLMStore.subscribe((now, before) => {
        if (now.phase !== before.phase || now.installed.length !== before.installed.length)
          setFree(localFreeDisk())
      }),
    [],
  )
  return free
}

/** A download may also fail while another model, chosen meanwhile, is ready. */
const downloadFailed = ({ phase, error, downloading }: LocalLLMState) =>
  !downloading && (phase === 'error' || (phase === 'ready' && error !== null))

export function LocalModelsScreen({ chat }: { chat: ChatChoice }) {
  const copy = useModelsCopy()
  const toast = useToast()
  const models = useLocalModels()
  const supported = useLocalLLM(({ phase }) => phase !== 'unavailable')
  const fromStore = useLocalLLM((state) => state.fromStore)
  const failed = useLocalLLM(downloadFailed)
  const freeBytes = useFreeDisk()
  // Holds one id at most, so asking to delete a second model withdraws the question about the
  // first.
  const [confirming, setConfirming] = useState<string | null>(null)
  // Runs once on mount and does not hold up drawing: the list shows what the store has until the
  // refresh changes it.
  useEffect(() => void refreshStoreModels(currentAppOrigin()), [])

  // The model is chosen as soon as its download starts, while the target stays as it was, so a
  // chat in the cloud goes on there.
  const get = (id: string) => {
    chat.setPhoneModel(id)
    void installLocalModel(id)
  }
  // Both parts are needed: a card counts as chosen only when the target is the phone and the id
  // matches.
  const answerWith = (id: string) => {
    chat.setPhoneModel(id)
    chat.setTarget('phone')
    leaveScreen()
  }
  // The first call for an id only asks; the second one deletes. The question is cleared before the
  // removal ends, so after a failure, which is told in a toast, the person starts again from the
  // first tap.
  const remove = (id: string) => {
    if (confirming !== id) return setConfirming(id)
    setConfirming(null)
    removeLocalModelById(id).catch(() => toast.show(copy.notDeleted, 'neg'))
  }

  return (
    <Screen title={copy.title} subtitle={fromStore ? 'BokoStore' : copy.builtIn} toast={toast}>
      {/* Without buttons in it, the list itself must take the focus for the keys to scroll it. */}
      <Screen.Scroll gap={10} bottom={16} tabIndex={supported ? undefined : 0}>
        <Hint>{supported ? copy.lead : copy.leadInBrowser}</Hint>
        {supported && freeBytes !== null && <Caption>{copy.free(gigabytes(freeBytes))}</Caption>}
        {models.map((model) => (
          <ModelCard
            key={model.id}
            model={model}
            freeBytes={freeBytes}
            chosen={chat.target === 'phone' && chat.phoneModel === model.id}
            confirming={confirming === model.id}
            onGet={() => get(model.id)}
            onUse={() => answerWith(model.id)}
            onDelete={() => remove(model.id)}
          />
        ))}
        {failed && <Note tone="neg">{copy.failed}</Note>}
      </Screen.Scroll>
    </Screen>
  )
}
