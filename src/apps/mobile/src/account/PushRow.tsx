/*
 * Draws the notification switch and keeps its state in step with the phone's permission and push
 * subscription. The push state is read once on mount, and again on each return to the app while
 * permission is denied. A press runs togglePush, which subscribes or unsubscribes first and then
 * sets the ring to match. Its result decides whether the row switches over, leads to the settings
 * or offers another try.
 */
import { useEffect, useState } from 'react'
import { ListItem } from '../controls/cards/ListItem'
import { useNodes } from '../data/portQueries'
import { defineCopy } from '../languages/defineCopy'
import { useT } from '../languages/useT'
import { disablePush, enablePush, type PushState, pushState } from '../notify/pushGate'
import { setRing } from '../notify/ring'
import { useGuideText } from '../permissions/permissionCopy'
import { permissions } from '../permissions/permissions'
import { onAppReturn } from '../platform/activity'
import { logFailure } from '../service/failure'
import { ownerScope } from '../session/ownerScope'

const useCopy = defineCopy({
  en: {
    turningOn: 'turning on…',
    turningOff: 'turning off…',
    failed: 'could not turn on · tap to try again',
  },
  ru: {
    turningOn: 'включаю…',
    turningOff: 'выключаю…',
    failed: 'не удалось · нажми, чтобы повторить',
  },
})

async function togglePush(enabled: boolean, machine: Parameters<typeof setRing>[0]): Promise<PushState> {
  // The scope is taken before the first await, so a session that ends meanwhile is noticed and its
  // ring request is not sent.
  const mine = ownerScope()
  const support = enabled ? await disablePush(mine.signal).then(() => 'ready' as const) : await enablePush()
  if (support !== 'ready') return { support, enabled: false }
  if (!mine.ended) void setRing(machine, !enabled)
  return { support, enabled: !enabled }
}

const logged = (failure: unknown) => logFailure('profile', failure)

/** Turns notifications on and off. There is no row where push cannot work. */
export function PushRow() {
  const t = useT()
  const copy = useCopy()
  const guide = useGuideText()
  const machines = useNodes().data ?? []
  // Starting as unsupported keeps the row hidden until pushState has answered.
  const [{ support, enabled }, setPush] = useState<PushState>({ support: 'unsupported', enabled: false })
  const [busy, setBusy] = useState(false)
  const [hasFailed, setFailed] = useState(false)

  useEffect(() => void pushState().then(setPush, logged), [])

  // Back from the system settings, the row must offer the switch again: the phone is not subscribed yet.
  useEffect(() => {
    // Listening is needed only while denied; the returned function ends it once support changes.
    if (support !== 'denied') return
    return onAppReturn(() => pushState().then((state) => setPush({ ...state, enabled: false }), logged))
  }, [support])

  if (support === 'denied') {
    return (
      <ListItem
        title={t('profile.push')}
        subtitle={guide('guide.pushBlocked')}
        leading="inbox"
        tone="warn"
        onPress={() => permissions().openSettings()}
      />
    )
  }
  if (support !== 'ready') return null

  const toggle = async () => {
    if (busy) return
    setBusy(true)
    setFailed(false)
    // The first online machine is preferred, then the first of the list; with no machines the ring
    // gets null.
    const machine = machines.find(({ online }) => online) ?? machines[0]
    const ring = machine ? { id: machine.id, name: machine.name || 'Mac' } : null
    // Catching here matters: a rejection that escaped would skip setBusy(false), and the busy
    // check would then ignore every later press.
    const next = await togglePush(enabled, ring).catch(logged)
    // The push service gave no address, perhaps for want of a network: the row stays for another try.
    if (next?.support === 'unconfigured') setFailed(true)
    else if (next) setPush(next)
    setBusy(false)
  }
  const state = hasFailed ? copy.failed : t(enabled ? 'profile.pushOn' : 'profile.pushOff')
  return (
    <ListItem
      title={t('profile.push')}
      subtitle={busy ? (enabled ? copy.turningOff : copy.turningOn) : state}
      leading="inbox"
      tone={enabled ? 'pos' : 'neutral'}
      onPress={toggle}
    />
  )
}
