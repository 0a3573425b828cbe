/*
 * Runs one answer at a time, from the request to the last clip. `send` passes the service's events
 * to `take`, which fills the store with text and the player with clips. Ending a send aborts its
 * signal, and from then on its `show` writes nothing, so a late event cannot disturb a newer
 * answer.
 */
import { useEffect, useState } from 'react'
import { createStore, useStore } from 'zustand'
import { takeAudioFocus } from '../../platform/audio/audioFocus'
import { onOwnerChange } from '../../session/ownerScope'
import { ClipOrder } from '../answers/clipOrder'
import { ClipPlayer, clipOf } from '../answers/clipPlayer'
import { sceneDoor } from '../answers/voiceDoors'
import type { Timings, VoiceEvent } from '../answers/voiceEvents'
import { isOffline } from '../voiceService'
import type { ScenePhoto } from './scenePhoto'

export type ScenePhase = 'idle' | 'sending' | 'talking' | 'done' | 'error'

export interface SceneState {
  phase: ScenePhase
  /** What the service sees, in a few words. */
  scene: string
  lines: string[]
  ms: Timings | null
  /** "offline", "refused", or the service's own words. */
  error: string | null
}

const FRESH: SceneState = { phase: 'idle', scene: '', lines: [], ms: null, error: null }

function createScene() {
  const store = createStore<SceneState>(() => FRESH)
  // Ends the latest send; does nothing before the first.
  let endSend = () => {}

  function stop(): void {
    endSend()
    store.setState({ phase: 'idle' })
  }

  async function send(image: ScenePhoto, text: string, language: string): Promise<void> {
    endSend()
    const sending = new AbortController()
    const { signal } = sending
    const show = (change: Partial<SceneState>) => {
      if (!signal.aborted) store.setState(change)
    }
    const order = new ClipOrder()
    // The phase turns to `talking` with the first sound, not with the first text.
    const player = new ClipPlayer({ onStart: () => show({ phase: 'talking' }) })
    const end = () => {
      sending.abort()
      player.stop()
    }
    endSend = end
    // Once this send has ended, losing the focus must do nothing: `stop` would end whichever send
    // is current.
    takeAudioFocus(() => signal.aborted || stop())

    function take(event: VoiceEvent): void {
      if (event.t === 'scene') show({ scene: event.text })
      else if (event.t === 'filler') player.enqueue(clipOf(event, language))
      else if (event.t === 'done') show({ ms: event.ms })
      else if (event.t === 'error') show({ error: event.message || 'refused' })
      else if (event.t === 'say') {
        order.push(event)
        // Clips and lines both follow what `order` gives out, so they keep the same sequence.
        for (const piece of order.takeAll()) {
          player.enqueue(clipOf(piece, language))
          show({ lines: [...store.getState().lines, piece.text] })
        }
      }
    }

    show({ ...FRESH, phase: 'sending' })
    try {
      await sceneDoor({ image, text, language }, take, { signal })
      await player.idle()
      // An `error` event does not break the stream, so clips already queued are played before the
      // phase tells of it.
      show({ phase: store.getState().error ? 'error' : 'done' })
    } catch (failure) {
      const said = failure instanceof Error ? failure.message : ''
      // "Failed to fetch" gives "offline", and an empty message "refused". After a stop, `show`
      // drops the failure that the abort causes.
      show({ phase: 'error', error: isOffline(failure) ? 'offline' : said || 'refused' })
    }
    // Also after success: the aborted signal keeps a later loss of focus from turning `done` into
    // `idle`.
    end()
  }

  // Unlike `stop`, this also clears the scene and the lines, which belong to the person who left.
  function reset(): void {
    endSend()
    store.setState(FRESH)
  }

  return { store, send, stop, reset }
}

/** Shows the mascot a photo and plays its answer; one at a time, and only while the screen is there. */
export function useScene() {
  // The initializer runs once per mounted screen, so the functions stay the same and the effects
  // do not run again at each change.
  const [{ store, send, stop, reset }] = useState(createScene)
  useEffect(() => stop, [stop])
  useEffect(() => onOwnerChange(reset), [reset])
  return { ...useStore(store), send, stop }
}
