import type { ClientFrame, HubFrame } from '@corvane/core/talk/frames'

export type PageRequest = Extract<ClientFrame, { type: 'history' }>
export type Page = Extract<HubFrame, { type: 'history' }>

interface Waiting {
  request: PageRequest
  isVoid: boolean
}

/** Of the requests for what is older than some time, the one that a page with this last message answers best. */
const closest = (waiting: Waiting[], last: number) =>
  waiting
    .filter(({ request: { before = 0 } }) => last < before)
    .sort((a, b) => a.request.before! - b.request.before!)[0]

/** The pages that are on their way. A page does not say which request it answers, but its messages tell. */
export function createPageRequests() {
  let waiting: Waiting[] = []
  return {
    /** A void one is asked for, but not for the feed. */
    add(request: PageRequest, isVoid = false) {
      waiting.push({ request, isVoid })
    },
    /** Whether the page before a time, or the newest one, is on its way. */
    isAsked: (conversationId: string, before?: number) =>
      waiting.some(
        ({ request, isVoid }) =>
          !isVoid &&
          request.conversationId === conversationId &&
          request.after === undefined &&
          request.before === before,
      ),
    /** Nobody waits any more for what is on its way to this conversation. */
    voidAll(conversationId: string) {
      for (const one of waiting) if (one.request.conversationId === conversationId) one.isVoid = true
    },
    /** Gives the request that a page answers, and no longer waits for it. */
    take({ conversationId, messages, edge }: Page): Waiting | undefined {
      const last = messages.at(-1)?.sentAt ?? 0
      const own = waiting.filter(({ request }) => request.conversationId === conversationId)
      const answered =
        edge === 'newer'
          ? own.find(({ request }) => request.after !== undefined)
          : (closest(own, last) ??
            own.find(({ request: { before, after } }) => before === undefined && after === undefined))
      waiting = waiting.filter((one) => one !== answered)
      return answered
    },
    clear() {
      waiting = []
    },
  }
}
export type PageRequests = ReturnType<typeof createPageRequests>
