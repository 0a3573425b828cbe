import type { Player, PlayerStatus } from './audioTypes'

const CHANGES = ['durationchange', 'play', 'pause', 'timeupdate', 'seeked', 'ended', 'error']

/** The browser chooses how often it tells the position. */
export function openPlayer(uri: string, onStatus: (status: PlayerStatus) => void, _updateMs = 250): Player {
  const audio = new Audio(uri)
  const tell = ({ type }: Event) =>
    onStatus({
      playing: !audio.paused && !audio.ended && !audio.error,
      positionSeconds: audio.currentTime,
      // What a browser has recorded does not say how long it is.
      durationSeconds: Number.isFinite(audio.duration) ? audio.duration : 0,
      didJustFinish: type === 'ended',
      error: audio.error ? audio.error.message || 'the audio cannot be played' : null,
    })
  for (const change of CHANGES) audio.addEventListener(change, tell)
  return {
    play: () =>
      audio.play().catch((failure: DOMException) => {
        // Paused again before the first sound.
        if (failure.name !== 'AbortError') throw failure
      }),
    pause: () => audio.pause(),
    seekTo: async (seconds) => {
      audio.currentTime = seconds
    },
    release() {
      for (const change of CHANGES) audio.removeEventListener(change, tell)
      audio.removeAttribute('src')
      audio.load()
    },
  }
}
