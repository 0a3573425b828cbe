import type { Peer } from '@corvane/core/peer'
import { field, flag, maybe } from '@corvane/core/read'
import {
  askNotificationPermission,
  canReceivePush,
  createDefaultChannel,
  notificationPermission,
  pushToken,
  setCategory,
} from '../platform/notifications/notifications'
import { settings } from '../platform/settings'
import { secureStore } from '../platform/storage/secureStore'
import { withDeadline } from '../service/deadline'
import { mayHaveArrived } from '../service/failure'
import { servicePeer } from '../service/service'
import { owedByLeft } from '../session/owed'
import { currentPerson, stillSignedIn } from '../session/person'
import {
  allowCopies,
  copiesAllowed,
  dropReminderCopies,
  STORE_SURFACE,
  setUpReminders,
  syncReminderCopies,
} from './reminderCopies'

export type PushSupport = 'ready' | 'unconfigured' | 'denied' | 'unsupported'

export interface PushState {
  support: PushSupport
  /** This phone may show notifications, and the service holds its subscription or is still to get it. */
  enabled: boolean
}

/** Names the person who turned push on, for as long as the service has not taken their subscription. */
const OWED_KEY = 'corvane.push.owed'
/** Set while push is turned off on this phone. The service may not have heard of it. */
const OFF_KEY = 'corvane.push.off'
/** Set while this phone is subscribed, for a start without a network. A permission and a token do not prove it. */
const ON_KEY = 'corvane.push.on'
/** The address under which the service was last told to reach this phone. */
const ENDPOINT_KEY = 'corvane.push.endpoint'

const ignore = () => undefined
/** Whoever turns the switch waits for each answer, and what the service may have missed is told again. */
const ANSWER_MS = 10_000
/** Short enough for a second try while somebody signs out. */
const UNSUBSCRIBE_MS = 5000
const service = servicePeer({ limitMs: ANSWER_MS })
/** The package that asks the push service would wait for ever. */
const currentToken = () => withDeadline(() => pushToken(settings.pushProjectId), ANSWER_MS).catch(() => null)
const isTurnedOff = async () => Boolean(await secureStore.read(OFF_KEY).catch(ignore))
const subscription = (endpoint: string) => ({ endpoint, transport: 'expo', surface: STORE_SURFACE })

/** What is now known of the subscription; copies of reminders are kept only with one. */
async function know(isSubscribed: boolean): Promise<void> {
  allowCopies(isSubscribed)
  await (isSubscribed ? secureStore.write(ON_KEY, '1') : secureStore.remove(ON_KEY)).catch(ignore)
}

const isSubscribed = async () => copiesAllowed() ?? Boolean(await secureStore.read(ON_KEY).catch(ignore))

/** Whether a change got no answer, so that the service may not know of it. */
let isUnheard = false

function noteUnheard(failure: unknown): void {
  if (mayHaveArrived(failure)) isUnheard = true
}

/** Counts how often push was turned on or off, so that work which began earlier does not undo it. */
let turns = 0

/** Tells whether the work that begins now is still wanted: by the same person, who has not turned push on or off since. */
function stillWanted(): () => boolean {
  const isSamePerson = stillSignedIn()
  const before = turns
  return () => turns === before && isSamePerson()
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
  if (granted) return { support: 'ready', enabled: await isSubscribed() }
  return { support: canAskAgain ? 'ready' : 'denied', enabled: false }
}

export const registerVerdictCategory = (): Promise<void> =>
  setCategory('verdict', [
    { id: 'approve', title: 'Approve' },
    { id: 'reject', title: 'Deny', destructive: true },
  ]).catch(ignore)

/** Gives whether the service accepted the subscription. If not, it is repeated. */
async function subscribe(endpoint: string): Promise<boolean> {
  try {
    await service.tell('POST', '/api/push/subscribe', { body: subscription(endpoint) })
  } catch (failure) {
    noteUnheard(failure)
    return false
  }
  await secureStore.remove(OWED_KEY).catch(ignore)
  return true
}

const unsubscribe = (endpoint: string, as: Peer = service) =>
  as.tell('POST', '/api/push/unsubscribe', { body: { endpoint }, limitMs: UNSUBSCRIBE_MS })

/** Where the service reaches this phone. The push service may not answer, and need not be waited for. */
const knownEndpoint = async () =>
  (await secureStore.read(ENDPOINT_KEY).catch(ignore)) ?? (await currentToken())

// Else the phone would go on showing the messages of somebody who signed out without a network.
owedByLeft(async (left) => {
  const endpoint = await knownEndpoint()
  if (endpoint) await unsubscribe(endpoint, left)
})

/** Turns push on for this phone. A subscription that the service does not take is repeated. */
export async function enablePush(): Promise<PushSupport> {
  const support = obstacle()
  if (support) return support
  turns++
  const isWanted = stillWanted()
  await createDefaultChannel()
  const isGranted = (await notificationPermission()).granted || (await askNotificationPermission()).granted
  if (!isGranted) return 'denied'
  await registerVerdictCategory()
  await setUpReminders()
  const endpoint = await currentToken()
  if (!endpoint) return 'unconfigured'
  if (isWanted())
    await Promise.allSettled([
      secureStore.remove(OFF_KEY),
      secureStore.write(OWED_KEY, currentPerson() ?? ''),
      secureStore.write(ENDPOINT_KEY, endpoint),
    ])
  if (isWanted()) await subscribe(endpoint)
  if (isWanted()) {
    await know(true)
    void syncReminderCopies()
  }
  return 'ready'
}

/** Turns push off for this phone, while the session that turned it on is still in force. Never rejects. */
export async function disablePush(signal?: AbortSignal): Promise<void> {
  turns++
  await Promise.allSettled([
    know(false),
    secureStore.remove(OWED_KEY),
    secureStore.write(OFF_KEY, '1'),
    dropReminderCopies(),
  ])
  const endpoint = await knownEndpoint()
  // Once the sign-out has stopped waiting for this, the request would go out as whoever signs in next.
  const tell = async () => {
    if (endpoint && !signal?.aborted) await unsubscribe(endpoint)
  }
  // A second try, for after a sign-out nobody could tell it any more.
  await tell()
    .catch((failure) => (mayHaveArrived(failure) ? tell() : undefined))
    .catch(noteUnheard)
}

/** Whether the service holds this phone's subscription; undefined when that cannot be learnt. */
async function refreshSubscription(isWanted: () => boolean): Promise<boolean | undefined> {
  if (obstacle() || !(await notificationPermission()).granted) return undefined
  const [endpoint, owedTo] = await Promise.all([currentToken(), secureStore.read(OWED_KEY).catch(ignore)])
  if (!endpoint || !isWanted()) return undefined
  if (owedTo === currentPerson()) return (await subscribe(endpoint)) || undefined
  const known = await service.json('POST', '/api/push/subscribe', {
    body: { ...subscription(endpoint), refresh: true },
    read: field('known', maybe(flag)),
  })
  // Versions that did not note the address may have subscribed this phone.
  if (known) await secureStore.write(ENDPOINT_KEY, endpoint).catch(ignore)
  if (!known || !(await isTurnedOff())) return known
  // Push was turned off while the service could not be told.
  if (isWanted()) await unsubscribe(endpoint).catch(noteUnheard)
  return false
}

/** For each sign-in and each start of the app with somebody signed in. Never rejects. */
export async function resumePush(): Promise<void> {
  const isWanted = stillWanted()
  const wasUnheard = isUnheard
  isUnheard = false
  await setUpReminders()
  const known = await refreshSubscription(isWanted).catch(noteUnheard)
  // The push service may have given no address, without which the service cannot be asked.
  if (known === undefined) isUnheard ||= wasUnheard
  if (known === undefined || !isWanted()) return
  await know(known)
  if (!known) await dropReminderCopies()
}

/** Tells the service again what it may have missed, if anything. Never rejects. */
export async function repeatPush(): Promise<void> {
  if (!isUnheard) return
  await resumePush()
  await syncReminderCopies()
}
