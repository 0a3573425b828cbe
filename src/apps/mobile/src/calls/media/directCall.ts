/*
 * Carries the sound and picture of one call over a single peer connection and tells its owner what
 * becomes of it. Starting opens the peer first and the microphone second, so signals can be
 * handled while the microphone still opens; the offer waits until the microphone is attached.
 * Incoming signals pass through one promise chain, while outgoing signals and events leave through
 * two small gates that check whether the call is closed. Because close can fall into any wait,
 * code that resumes after opening a device checks again and stops a track that nobody else holds.
 */
import type { IceServer } from '@corvane/core/talk/frames'
import type { MediaFailure } from '../callState'
import type { LocalTrack, MediaAdapter, MediaPeer } from './mediaAdapter'
import type { IceCandidate, PeerSignal } from './peerSignal'

/** Without a connection for this long, a relay is worth asking for; the attempt goes on. */
export const STALL_MS = 8000
/**
 * Counted from the opening of the peer, as STALL_MS is: a call that never connects reports a stall
 * after 8 seconds and a timeout after 30.
 */
export const CONNECT_MS = 30_000
/** How long a connection that dropped may take to come back. */
export const LOST_MS = 15_000

/**
 * Here "devices" speaks of this side and "peer" of the other. A stall or a reconnecting leaves the
 * attempt running, and "failed" comes at most once.
 */
export type MediaEvent =
  | { kind: 'connected' | 'reconnecting' | 'stalled' }
  | { kind: 'failed'; why: MediaFailure }
  | { kind: 'devices'; mic: boolean; camera: boolean; trouble: 'camera' | null }
  | { kind: 'peer'; mic: boolean; camera: boolean }
  | { kind: 'localVideo' | 'remoteVideo'; url: string | null }

interface DirectCallOptions {
  media: MediaAdapter
  iceServers: readonly IceServer[]
  /** The side that placed the call makes the offer. */
  initiator: boolean
  send(signal: PeerSignal): void
  on(event: MediaEvent): void
}

type Timer = ReturnType<typeof setTimeout> | undefined

const ignore = () => undefined

/**
 * The media of one call, straight between two devices. It reports and decides nothing: also after a failure it
 * stays open until it is closed. From then on it sends and reports nothing. None of its promises rejects.
 */
export class DirectCall {
  private peer: MediaPeer | null = null
  private closed = false
  /**
   * Holds back only further failures and the stall, whereas closed holds back everything.
   */
  private failed = false
  /**
   * Stays true through a later drop. It tells a connection that was lost from one that never came
   * up.
   */
  private connected = false
  private remoteSet = false
  private micTrack: LocalTrack | null = null
  private camTrack: LocalTrack | null = null
  // What the person asked for last. A device takes a while to open, and they may change their mind meanwhile.
  private wantsMic = true
  private wantsCamera = false
  /**
   * A capture is under way. Switching off and on again meanwhile must not ask for the camera a
   * second time.
   */
  private cameraOpens = false
  private stallTimer: Timer
  private connectTimer: Timer
  private lostTimer: Timer
  /** Candidates that came before the other side's description. */
  private readonly early: IceCandidate[] = []
  private chain: Promise<void> = Promise.resolve()

  constructor(private readonly options: DirectCallOptions) {}

  async start(): Promise<void> {
    if (this.peer || this.closed) return
    const peer = this.openPeer()
    if (!peer) return this.fail('start')
    try {
      this.micTrack = await this.options.media.capture('audio')
      // A close during the wait found no track to stop, so the one that has just opened is stopped
      // here.
      if (this.closed) return this.stopMic()
      // Applied before the track is attached, so a mute asked for during the opening holds from
      // the first sound.
      this.micTrack.setEnabled(this.wantsMic)
      await peer.setSender('audio', this.micTrack)
    } catch {
      this.stopMic()
      return this.fail('device')
    }
    this.tellDevices()
    if (this.closed || !this.options.initiator) return
    try {
      this.send({ kind: 'offer', sdp: await peer.createOffer() })
    } catch {
      this.fail('start')
    }
  }

  /** Signals are handled one after the other; one that fails does not hold up the next. */
  signal(signal: PeerSignal): Promise<void> {
    // The catch is part of the stored chain, so the next signal starts from a resolved promise.
    // Handling in turn keeps a candidate from overtaking the description it belongs to.
    this.chain = this.chain.then(() => this.handle(signal)).catch(ignore)
    return this.chain
  }

  setMic(on: boolean): void {
    this.wantsMic = on
    if (!this.micTrack) return
    this.micTrack.setEnabled(on)
    this.tellDevices()
  }

  async setCamera(on: boolean): Promise<void> {
    const { peer } = this
    if (!peer) return
    this.wantsCamera = on
    // If the camera is still opening there is no track yet; openCamera then sees the changed wish
    // and stops the track itself.
    if (!on) return this.closeCamera(peer)
    if (this.camTrack || this.cameraOpens) return
    this.cameraOpens = true
    await this.openCamera(peer)
    this.cameraOpens = false
  }

  close(): void {
    if (this.closed) return
    this.closed = true
    this.clearTimers()
    this.stopMic()
    this.camTrack?.stop()
    this.camTrack = null
    this.peer?.close()
    this.peer = null
  }

  private openPeer(): MediaPeer | null {
    try {
      this.peer = this.options.media.createPeer(this.options.iceServers)
    } catch {
      return null
    }
    this.stallTimer = setTimeout(() => {
      if (!this.failed) this.report({ kind: 'stalled' })
    }, STALL_MS)
    this.connectTimer = setTimeout(() => this.fail('timeout'), CONNECT_MS)
    this.peer.onIce((candidate) => this.send({ kind: 'ice', ...candidate }))
    this.peer.onTrack((kind, url) => {
      if (kind === 'video') this.report({ kind: 'remoteVideo', url })
    })
    this.peer.onState((state) => this.follow(state))
    return this.peer
  }

  private async openCamera(peer: MediaPeer): Promise<void> {
    // Asked anew after each wait, since both the wish and the call may have ended in between.
    const isWanted = () => this.wantsCamera && !this.closed
    let track: LocalTrack | null = null
    try {
      track = await this.options.media.capture('video')
      if (isWanted()) await peer.setSender('video', track)
    } catch {
      // The track is null if the capture was refused, and open if only attaching it failed.
      track?.stop()
      return this.tellDevices('camera')
    }
    if (!isWanted()) return track.stop()
    this.camTrack = track
    this.report({ kind: 'localVideo', url: track.url })
    this.tellDevices()
  }

  private async closeCamera(peer: MediaPeer): Promise<void> {
    const track = this.camTrack
    // Cleared before the wait, so that a new wish for the camera during it opens a fresh track
    // instead of finding the old one.
    this.camTrack = null
    await peer.setSender('video', null).catch(ignore)
    track?.stop()
    // The camera was asked for again during the wait; reporting it as off now would contradict
    // that.
    if (this.wantsCamera) return
    this.report({ kind: 'localVideo', url: null })
    this.tellDevices()
  }

  private stopMic(): void {
    this.micTrack?.stop()
    this.micTrack = null
  }

  private async handle(signal: PeerSignal): Promise<void> {
    const { peer } = this
    if (!peer) return
    switch (signal.kind) {
      case 'offer': {
        const sdp = await peer.acceptOffer(signal.sdp)
        await this.addEarly(peer)
        return this.send({ kind: 'answer', sdp })
      }
      case 'answer':
        await peer.acceptAnswer(signal.sdp)
        return this.addEarly(peer)
      case 'ice': {
        const { kind, ...candidate } = signal
        // A connection takes candidates only once it has the other side's description.
        if (this.remoteSet) await peer.addIce(candidate)
        else this.early.push(candidate)
        return
      }
      case 'media':
        return this.report({ kind: 'peer', mic: signal.mic, camera: signal.camera })
    }
  }

  /**
   * Runs after a description was accepted. Later candidates wait in the chain until this loop is
   * through, so a and b, which came early, go in before c. Taking the list out with splice keeps a
   * second description from adding them again.
   */
  private async addEarly(peer: MediaPeer): Promise<void> {
    this.remoteSet = true
    // One bad candidate must cost neither the others nor the answer.
    for (const candidate of this.early.splice(0)) await peer.addIce(candidate).catch(ignore)
  }

  private follow(state: string): void {
    if (this.closed) return
    if (state === 'connected') {
      this.connected = true
      // Also ends the wait for a dropped connection: one that returns after 14 999 ms is not
      // reported as lost.
      this.clearTimers()
      this.report({ kind: 'connected' })
    } else if (state === 'disconnected' && this.connected) {
      clearTimeout(this.lostTimer)
      this.lostTimer = setTimeout(() => {
        // The state is read again when the time is up, because the connection may have left
        // "disconnected" without being connected yet.
        if (this.peer?.state() === 'disconnected') this.fail('lost')
      }, LOST_MS)
      this.report({ kind: 'reconnecting' })
    } else if (state === 'failed') {
      this.fail(this.connected ? 'lost' : 'ice')
    }
  }

  private tellDevices(trouble: 'camera' | null = null): void {
    // The microphone counts as on only if it is open and wanted. Both sides are told the same two
    // values; the trouble stays on this one.
    const devices = { mic: this.micTrack !== null && this.wantsMic, camera: this.camTrack !== null }
    this.send({ kind: 'media', ...devices })
    this.report({ kind: 'devices', ...devices, trouble })
  }

  private fail(why: MediaFailure): void {
    if (this.failed) return
    this.failed = true
    this.report({ kind: 'failed', why })
  }

  private clearTimers(): void {
    for (const timer of [this.stallTimer, this.connectTimer, this.lostTimer]) clearTimeout(timer)
  }

  private send(signal: PeerSignal): void {
    if (!this.closed) this.options.send(signal)
  }

  private report(event: MediaEvent): void {
    if (!this.closed) this.options.on(event)
  }
}
