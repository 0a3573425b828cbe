import type { Transport } from '@corvane/core/bridge'
import { DEFAULT_ICE_SERVERS } from '@corvane/core/talk/iceServers'
import { ownerScope } from '../../session/ownerScope'
import { searchable } from '../searchText'
import {
  askBlocks,
  askCallsStatus,
  askPeople,
  askRoomLink,
  askSearch,
  sendBlock,
  sendReport,
  type TalkPerson,
} from '../talkRequests'
import { BLANK_TALK } from '../talkState'
import type { StoreAccess } from './storeAccess'

export type RequestActions = ReturnType<typeof requestActions>

/** What is asked over HTTP. None of it rejects, and an answer for a person who has left is dropped. */
export function requestActions({ get, set }: Pick<StoreAccess, 'get' | 'set'>, disconnect: () => void) {
  /** Only the answer to the latest search counts. */
  let searchGeneration = 0

  const setRoster = (people: readonly TalkPerson[]) =>
    set({ roster: new Map(people.map(({ userId, name }) => [userId, name])) })

  return {
    setRoster,

    async loadPeople(fetchImpl?: Transport): Promise<void> {
      const mine = ownerScope()
      const found = await askPeople(fetchImpl)
      if (mine.ended) return
      if ('people' in found) {
        set({ people: found.people, peopleFailed: false, peopleError: null })
        setRoster(found.people)
        return
      }
      set({ peopleFailed: true, peopleError: found.error })
      if (found.error === 'calls_require_org') disconnect()
    },

    /** Asks whether this service offers calls. */
    async checkConfigured(fetchImpl?: Transport): Promise<boolean> {
      const mine = ownerScope()
      const status = await askCallsStatus(fetchImpl)
      if (mine.ended) return false
      if (!status) {
        set({ configured: false })
        return false
      }
      const { configured, relay, iceServers } = status
      set({ configured, relay, iceServers: iceServers.length ? iceServers : DEFAULT_ICE_SERVERS })
      return configured
    },

    async loadBlocks(fetchImpl?: Transport): Promise<void> {
      const mine = ownerScope()
      const blocked = await askBlocks(fetchImpl)
      if (!mine.ended) set(blocked ? { blocked, blocksFailed: false } : { blocksFailed: true })
    },

    /** Tells whether it is so; null when nobody knows before the next socket opens. */
    async setBlocked(userId: string, blocked: boolean, fetchImpl?: Transport): Promise<boolean | null> {
      const mine = ownerScope()
      const isDone = await sendBlock(userId, blocked, fetchImpl)
      const others = get().blocked.filter((id) => id !== userId)
      // Without an answer it may be done all the same, which the list tells.
      const now = isDone ? (blocked ? [userId, ...others] : others) : await askBlocks(fetchImpl)
      if (mine.ended) return false
      if (!now) {
        set({ blocksFailed: true })
        return isDone
      }
      set({ blocked: now })
      return now.includes(userId) === blocked
    },

    /** Tells whether the report was taken; null when no answer came, so that it may have been. */
    reportMessage: sendReport,

    async requestRoomLink(fetchImpl?: Transport): Promise<void> {
      const roomId = get().room?.roomId
      if (!roomId) return
      const mine = ownerScope()
      const link = await askRoomLink(roomId, fetchImpl)
      if (mine.ended) return
      if ('failure' in link) set({ lastNotice: { kind: link.failure } })
      else if (link.url && get().room?.roomId === roomId) set({ roomLink: link.url })
    },

    /** The hits of the search before stay until the answer is there. */
    async searchFor(query: string, fetchImpl?: Transport): Promise<void> {
      const generation = ++searchGeneration
      const words = searchable(query)
      if (!words) return set({ search: { ...BLANK_TALK.search, query } })
      set({ search: { ...get().search, query, status: 'busy' } })
      const found = await askSearch(words, fetchImpl)
      if (generation !== searchGeneration) return
      set({ search: { ...BLANK_TALK.search, ...found, query, status: found ? 'done' : 'failed' } })
    },

    clearSearch() {
      searchGeneration += 1
      set({ search: BLANK_TALK.search })
    },
  }
}
