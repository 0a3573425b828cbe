import { createAudioPlayer, setIsAudioActiveAsync } from 'expo-audio'
import type { Player, PlayerStatus } from './audioTypes'

type Device = ReturnType<typeof createAudioPlayer>

const openDevices = new Set<Device>()
/** Those that were asked to play and have not sounded since. */
const silentDevices = new Set<Device>()

/** Nothing begins to play before this has settled. */
let returnedFocus = Promise.resolve()

/**
 * The library takes the audio focus from other apps when a player is asked to play, and returns it when a sound ends.
 * Where none has begun, the focus is returned here, unless another player needs it.
 */
function returnFocus(): void {
  if (silentDevices.size > 0 || Array.from(openDevices).some(({ playing }) => playing)) return
  returnedFocus = setIsAudioActiveAsync(false)
    .finally(() => setIsAudioActiveAsync(true))
    .catch(() => undefined)
}

/** A player of one local file. It tells its status at every change, and every `updateMs` while it plays. */
export function openPlayer(uri: string, onStatus: (status: PlayerStatus) => void, updateMs = 250): Player {
  const device = createAudioPlayer({ uri }, { updateInterval: updateMs })
  openDevices.add(device)
  let isWanted = false
  let released = false

  function pause(): void {
    isWanted = false
    const hasSounded = device.playing || !silentDevices.has(device)
    silentDevices.delete(device)
    device.pause()
    if (!hasSounded) returnFocus()
  }

  const updates = device.addListener('playbackStatusUpdate', (status) => {
    if (status.playing) silentDevices.delete(device)
    // Once the app is back, or another app silent, the library plays on what it had paused, even if we did so since.
    if (status.playing && !isWanted) device.pause()
    // A file that cannot be played will never sound.
    if (status.error) pause()
    onStatus({
      playing: status.playing && !status.didJustFinish,
      positionSeconds: status.currentTime,
      durationSeconds: Math.max(status.duration || 0, 0),
      didJustFinish: status.didJustFinish,
      error: status.error ?? null,
    })
  })
  return {
    async play() {
      isWanted = true
      await returnedFocus
      if (!isWanted || released) return
      silentDevices.add(device)
      device.play()
    },
    pause,
    seekTo: (seconds) => device.seekTo(seconds),
    release() {
      if (released) return
      released = true
      updates.remove()
      // Released in the middle of a sound, it would keep the audio focus, and the person's music would stay paused.
      pause()
      openDevices.delete(device)
      // `remove` only takes it off the library's list: it would sound on until it is collected.
      device.remove()
      device.release()
    },
  }
}
