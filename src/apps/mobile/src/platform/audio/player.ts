import { createAudioPlayer } from 'expo-audio'
import type { Player, PlayerStatus } from './audioTypes'

/** A player of one local file. It tells its status at every change, and every `updateMs` while it plays. */
export function openPlayer(uri: string, onStatus: (status: PlayerStatus) => void, updateMs = 250): Player {
  const device = createAudioPlayer({ uri }, { updateInterval: updateMs })
  const updates = device.addListener('playbackStatusUpdate', (status) =>
    onStatus({
      playing: status.playing && !status.didJustFinish,
      positionSeconds: status.currentTime,
      durationSeconds: Math.max(status.duration || 0, 0),
      didJustFinish: status.didJustFinish,
      error: status.error ?? null,
    }),
  )
  let released = false
  return {
    play: async () => device.play(),
    pause: () => device.pause(),
    seekTo: (seconds) => device.seekTo(seconds),
    release() {
      if (released) return
      released = true
      updates.remove()
      // `remove` only takes it off the library's list: it would sound on until it is collected.
      device.remove()
      device.release()
    },
  }
}
