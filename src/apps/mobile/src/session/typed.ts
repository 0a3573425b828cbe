import { fields, type Reader, text } from '@corvane/core/read'
import { fnv1a32 } from '@corvane/mascot/night/seeds'
import { useNavigation } from 'expo-router'
import { useEffect, useEffectEvent, useSyncExternalStore } from 'react'
import { onAppActivity } from '../platform/activity'
import { createListeners } from '../platform/listeners'
import { documents } from '../platform/storage/documents'
import { type ShownRecord, shownRecord } from '../platform/storage/shownRecord'
import { storedRecord } from '../platform/storage/storedRecord'
import { isSamePerson, personOf } from './identity'
import { useSessionStore } from './sessionStore'

/** The device is written this often, not with each letter. */
const KEEP_EVERY_MS = 500

/** What has been written and not sent, by place. */
type Places = Readonly<Record<string, unknown>>
const NOTHING: Places = {}

const listeners = createListeners()
let places = NOTHING
/** Whose it is: it waits for them when their session has ended. Null before a sign-in and after a sign-out. */
let writer: string | null = null
/** The writer's places, on the device too. */
let kept: ShownRecord<Places> | null = null

/** Tells the changes that wait for the device that their time has come. */
const due = createListeners()
let timer: ReturnType<typeof setTimeout> | undefined

function keepNow(): void {
  clearTimeout(timer)
  timer = undefined
  due.tell()
}

function untilDue(): Promise<void> {
  timer ??= setTimeout(keepNow, KEEP_EVERY_MS)
  return new Promise((resolve) => {
    const stop = due.subscribe(() => {
      stop()
      resolve()
    })
  })
}

function show(next: Places): void {
  places = next
  listeners.tell()
}

function keptBy(person: string): ShownRecord<Places> {
  const key = `typed-${fnv1a32(person)}.json`
  const stored = storedRecord<Places>({ store: documents, key, read: fields, empty: NOTHING })
  const update: typeof stored.update = async (change) => {
    await untilDue()
    return stored.update(change)
  }
  return shownRecord({ ...stored, update }, (value) => {
    if (writer === person) show(value)
  })
}

/** Whether the device did not take the last words. */
let isOwed = false

async function change(apply: (old: Places) => Places): Promise<void> {
  if (!kept) return show(apply(places))
  try {
    await kept.change(apply)
    isOwed = false
  } catch (failure) {
    // They are still shown, and written with the next change.
    isOwed = true
    console.warn('[typed] could not be kept', failure)
  }
}

/** Undefined forgets the place. */
function put(place: string, value: unknown): void {
  void change((old) => {
    if (old[place] === value) return old
    const { [place]: _, ...others } = old
    return value === undefined ? others : { ...others, [place]: value }
  })
  // The app may be ended at any moment, and what was sent would stand there again, to be sent twice.
  if (value === undefined) keepNow()
}

/** For a sign-out: drops it all, and resolves when the device has done so too. */
export function forgetTyped(): Promise<void> {
  const forgotten = change(() => NOTHING)
  keepNow()
  writer = null
  kept = null
  return forgotten
}

function readDevice(): void {
  kept?.load().catch((failure) => console.warn('[typed] could not be read', failure))
}

function follow(): void {
  const person = personOf(useSessionStore.getState())
  if (person === writer) return
  if (person === null) {
    // Another tab may have signed the writer out, and dropped it all.
    readDevice()
    return
  }
  // What was written while nobody was signed in belongs to whoever then signs in.
  const early = writer === null ? places : NOTHING
  writer = person
  kept = keptBy(person)
  show(early)
  if (early !== NOTHING) void change((old) => ({ ...old, ...early }))
  readDevice()
}

useSessionStore.subscribe((now, before) => {
  // What somebody has written while they were being signed out goes with them.
  if (writer === null && personOf(before) !== null && !isSamePerson(now, before)) show(NOTHING)
  follow()
})
follow()
// In the background the app may be ended at any moment, and its timers do not run.
onAppActivity((active) => {
  // The person may have made room on a full phone.
  if (isOwed) void change((old) => old)
  if (!active) keepNow()
})

type Next<T> = T | ((old: T) => T)

/**
 * What a person has written at a place and not sent, for a store that writes without a screen. `subscribe` also tells
 * when another person's words take their place. Setting the initial value forgets it.
 */
export function typedPlace<T>(place: string, initial: T, read: Reader<T>) {
  let written: unknown
  let value = initial
  const get = (): T => {
    if (places[place] !== written) {
      written = places[place]
      value = written === undefined ? initial : (read(written) ?? initial)
    }
    return value
  }
  const set = (next: Next<T>): void => {
    const now = next instanceof Function ? next(get()) : next
    put(place, now === initial ? undefined : now)
  }
  return { get, set, subscribe: listeners.subscribe }
}

/**
 * Stands in for `useState` wherever writing costs effort. What a person has not sent is there again when they return to
 * the place, also after a link has taken the screen down, their session has ended or the app was started anew. Setting
 * the initial value forgets it. The next person sees none of it.
 *
 *     const [text, setText] = useTyped('support', '')
 *     const [event, setEvent] = useTyped('new event', NO_EVENT, record({ title: text, day: number }))
 */
export function useTyped(place: string, initial: string): [string, (next: Next<string>) => void]
export function useTyped<T>(place: string, initial: T, read: Reader<T>): [T, (next: Next<T>) => void]
export function useTyped<T>(place: string, initial: T, read = text as unknown as Reader<T>) {
  const { get, set, subscribe } = typedPlace(place, initial, read)
  return [useSyncExternalStore(subscribe, get), set]
}

/** Words that could not be sent after all, above what their person has written at their place since. */
export const withUnsent = (unsent: string, since: string): string =>
  since.includes(unsent) ? since : [unsent, since].filter(Boolean).join('\n\n')

/** Runs when the person goes back from the screen, and not when a link, another window or the session takes it down. */
export function useGoingBack(run: () => void): void {
  const navigation = useNavigation()
  const leave = useEffectEvent(run)
  useEffect(
    () =>
      navigation.addListener('beforeRemove', ({ data: { action } }) => {
        // Once the session has ended, the way to the sign-in leads back.
        const isWilling = useSessionStore.getState().status === 'signedIn'
        if (isWilling && ['GO_BACK', 'POP'].includes(action.type)) leave()
      }),
    [navigation],
  )
}
