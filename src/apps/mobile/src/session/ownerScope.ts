import { useSyncExternalStore } from 'react'
import { withDeadline } from '../service/deadline'

/** Whose data the app holds: a person in one workspace. */
export interface Owner {
  /** In lower case; null for an API token, which names nobody. */
  readonly email: string | null
  readonly orgId: string | null
}

/** The time during which one owner, or nobody, is signed in. */
export interface OwnerScope {
  /** Differs for each scope: as a `key`, it starts a screen afresh for the next owner. */
  readonly id: number
  /** Null while nobody is signed in, and until the session is restored at start. */
  readonly owner: Owner | null
  /** True for good after a sign-out, another person's sign-in or a change of workspace, also when the owner returns. */
  readonly ended: boolean
  /** Aborted when the scope ends. */
  readonly signal: AbortSignal
}

/** How long each step of signing out may take: none of them keeps the person from leaving. */
export const LEAVE_STEP_MS = 6000

type OwnerListener = (owner: Owner | null, before: Owner | null) => void
type SignOutStep = (signal: AbortSignal) => unknown

const listeners = new Set<OwnerListener>()
const steps = new Set<SignOutStep>()

let opened = 0

function open(owner: Owner | null) {
  const abort = new AbortController()
  const scope: OwnerScope = {
    id: opened++,
    owner,
    signal: abort.signal,
    get ended() {
      return abort.signal.aborted
    },
  }
  return { scope, end: () => abort.abort() }
}

let current = open(null)

/**
 * Take it before waiting for anything, and drop the answer when it has ended:
 *
 *     const mine = ownerScope()
 *     const rows = await fetchRows(mine.signal)
 *     if (mine.ended) return
 */
export const ownerScope = (): OwnerScope => current.scope

/** The scope, for a screen or an effect that follows it. */
export const useOwnerScope = (): OwnerScope => useSyncExternalStore(onOwnerChange, ownerScope)

/**
 * The text under which an owner's records are filed; null for one without an e-mail. As it stands it is no key of
 * the secure store, which takes only letters, digits, ".", "-" and "_", and no file name: encode or hash it.
 */
export const ownerKey = (owner: Owner | null = ownerScope().owner): string | null =>
  owner?.email ? JSON.stringify([owner.email, owner.orgId]) : null

/**
 * Tells a store to drop what it holds, whenever a scope ends: before any screen is drawn for the next owner.
 * Requests are no longer made as the one before. It is not called for the owner at the time of registering.
 */
export function onOwnerChange(listener: OwnerListener): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}

/**
 * Registers a step that runs while requests are still made as the person who leaves, by signing out or by
 * giving way to somebody else. Steps run in the order of registering, and each may fail alone. One that takes
 * too long is given up: from the abort of its signal on it must send nothing, for that would go out as the
 * next person. A module that is loaded late registers late: what must always run is registered by the shell.
 */
export function beforeSignOut(step: SignOutStep): () => void {
  steps.add(step)
  return () => steps.delete(step)
}

/** For the session store. Never rejects. */
export async function runSignOutSteps(): Promise<void> {
  for (const step of [...steps]) await withDeadline(step, LEAVE_STEP_MS).catch(() => undefined)
}

/** For the session store, and for tests: ends the scope and opens the next. */
export function changeOwner(owner: Owner | null): void {
  const before = current
  current = open(owner)
  before.end()
  for (const listener of [...listeners]) {
    try {
      listener(owner, before.scope.owner)
    } catch (failure) {
      console.warn('[session] a store could not follow the change of owner', failure)
    }
  }
}
