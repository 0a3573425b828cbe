import { field, flag, maybe } from '@corvane/core/read'
import {
  askNotificationPermission,
  canReceivePush,
  createDefaultChannel,
  notificationPermission,
  pushToken,
  setCategory,
} from '../platform/notifications'
import { settings } from '../platform/settings'
import { secureStore } from '../platform/storage/secureStore'
import { service } from '../service/service'
import { type OwnerScope, ownerScope } from '../session/ownerScope'
import { allowCopies, dropReminderCopies, STORE_SURFACE, setUpReminders } from './reminderCopies'

export type PushSupport = 'ready' | 'unconfigured' | 'denied' | 'unsupported'

export interface PushState {
  support: PushSupport
  /** This phone holds a push token, and may show notifications. */
  enabled: boolean
}

/** Names the person who turned push on, for as long as the service has not taken their subscription. */
const OWED_KEY = 'corvane.push.owed'

const personOf = ({ owner }: OwnerScope) => owner?.email ?? 'token'
const ignore = () => undefined
const currentToken = () => pushToken(settings.pushProjectId).catch(() => null)
const subscription = (endpoint: string) => ({ endpoint, transport: 'expo', surface: STORE_SURFACE })

/** Rises each time push is turned off, so that nothing that began before turns it on again. */
let turnedOff = 0

/** Tells whether the work that begins now is still wanted: by the same person, who has not turned push off since. */
function stillWanted(): () => boolean {
  const mine = ownerScope()
  const before = turnedOff
  return () =>
    turnedOff === before && ownerScope().owner !== null && personOf(ownerScope()) === personOf(mine)
}

/** Why push cannot work here, whatever the person allows. */
function obstacle(): PushSupport | null {
  if (!canReceivePush()) return 'unsupported'
  return settings.pushProjectId ? null : 'unconfigured'
}

export async function pushState(): Promise<PushState> {
  const support = obstacle()
  if (support) return { support, enabled: false }
  const { granted, canAskAgain } = await notificationPermission()
  if (granted) return { support: 'ready', enabled: (await currentToken()) !== null }
  return { support: canAskAgain ? 'ready' : 'denied', enabled: false }
}

export const registerVerdictCategory = (): Promise<void> =>
  setCategory('verdict', [
    { id: 'approve', title: 'Approve' },
    { id: 'reject', title: 'Deny', destructive: true },
  ]).catch(ignore)

/** Whether the service took it; from then on nothing is owed. */
async function subscribe(endpoint: string): Promise<boolean> {
  try {
    await service.tell('POST', '/api/push/subscribe', { body: subscription(endpoint) })
  } catch {
    return false
  }
  await secureStore.remove(OWED_KEY).catch(ignore)
  return true
}

/** Turns push on for this phone. A subscription that the service does not take is repeated by `resumePush`. */
export async function enablePush(): Promise<PushSupport> {
  const support = obstacle()
  if (support) return support
  const isWanted = stillWanted()
  await createDefaultChannel()
  const isGranted = (await notificationPermission()).granted || (await askNotificationPermission()).granted
  if (!isGranted) return 'denied'
  await registerVerdictCategory()
  await setUpReminders()
  const endpoint = await currentToken()
  if (!endpoint) return 'unconfigured'
  if (isWanted()) await secureStore.write(OWED_KEY, personOf(ownerScope())).catch(ignore)
  if (isWanted()) await subscribe(endpoint)
  if (isWanted()) allowCopies(true)
  // TODO: start a sync of the reminders' copies.
  return 'ready'
}

/** Turns push off for this phone, while the session that turned it on is still in force. Never rejects. */
export async function disablePush(signal?: AbortSignal): Promise<void> {
  turnedOff++
  allowCopies(false)
  await Promise.all([secureStore.remove(OWED_KEY).catch(ignore), dropReminderCopies()])
  const endpoint = await currentToken()
  // Once the step is given up, the request would go out as whoever signs in next.
  if (!endpoint || signal?.aborted) return
  await service.tell('POST', '/api/push/unsubscribe', { body: { endpoint } }).catch(ignore)
}

/** Whether the service holds this phone's subscription; undefined when that cannot be learnt. */
async function refreshSubscription(isWanted: () => boolean): Promise<boolean | undefined> {
  if (obstacle() || !(await notificationPermission()).granted) return undefined
  const [endpoint, owedTo] = await Promise.all([currentToken(), secureStore.read(OWED_KEY).catch(ignore)])
  if (!endpoint || !isWanted()) return undefined
  if (owedTo === personOf(ownerScope())) return (await subscribe(endpoint)) || undefined
  return service.json('POST', '/api/push/subscribe', {
    body: { ...subscription(endpoint), refresh: true },
    read: field('known', maybe(flag)),
  })
}

/** For each sign-in and each start of the app with somebody signed in. Never rejects. */
export async function resumePush(): Promise<void> {
  const isWanted = stillWanted()
  await setUpReminders()
  const known = await refreshSubscription(isWanted).catch(ignore)
  if (known === undefined || !isWanted()) return
  allowCopies(known)
  if (!known) await dropReminderCopies()
}
