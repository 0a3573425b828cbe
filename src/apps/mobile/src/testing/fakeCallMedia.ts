/*
 * Stands in for the media stack of a call: each capture waits in a queue until the test grants or
 * refuses it, and the connection state changes only when the test calls `become`. The peer answers
 * with fixed values, and `live` shows which tracks are still running.
 */
import type { LocalTrack, MediaAdapter, MediaPeer } from '../calls/media/mediaAdapter'

/** A media stack whose devices open when the test says so. */
export function fakeCallMedia() {
  const opening: { resolve(): void; reject(error: Error): void }[] = []
  /** The tracks that were opened and not stopped. */
  const live = new Set<LocalTrack>()
  let state = 'new'
  let tellState = (_: string) => {}
  const peer = {
    onIce() {},
    // The other side's video is announced at once, during the registration itself.
    onTrack: (listener) => listener('video', 'theirs'),
    onState(listener) {
      tellState = listener
    },
    state: () => state,
    setSender: jest.fn(async () => {}),
    createOffer: async () => 'offer',
    acceptOffer: jest.fn(async () => 'answer'),
    acceptAnswer: async () => {},
    addIce: jest.fn(async () => {}),
    close: jest.fn(),
  } satisfies MediaPeer
  const media: MediaAdapter = {
    supported: true,
    createPeer: () => peer,
    async capture(kind) {
      await new Promise<void>((resolve, reject) => opening.push({ resolve, reject }))
      const track: LocalTrack = {
        kind,
        track: {} as MediaStreamTrack,
        url: kind === 'video' ? 'mine' : null,
        setEnabled: jest.fn(),
        stop: () => live.delete(track),
      }
      live.add(track)
      return track
    },
    audioSession: jest.fn(),
  }
  return {
    media,
    peer,
    live,
    /** Answers every capture that waits. Needs fake timers. */
    async openDevices(allowed = true) {
      // `splice(0)` empties the queue first, so a capture that starts later waits for the next
      // call.
      for (const one of opening.splice(0)) allowed ? one.resolve() : one.reject(new Error('refused'))
      // Lets the waiting captures continue, so their tracks are in `live` on return.
      await jest.advanceTimersByTimeAsync(0)
    },
    become(next: string) {
      state = next
      tellState(next)
    },
  }
}
