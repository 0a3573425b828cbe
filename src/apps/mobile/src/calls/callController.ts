/*
 * Joins the hub, the system call interface and the media of a call to one reducer. Whatever these
 * report is translated into an event and passed to `dispatch`, which stores the new state and then
 * carries out the effects that the reducer returned. Effects act on the same three partners or on
 * the timers, whose expiry is again an event. Live media, timers and subscriptions are kept here,
 * while the call's state lives in the shared store.
 */
import type { HubFrame } from '@corvane/core/talk/frames'
import type { CallCaps, CallEffect, CallEvent, CallTimer } from './callState'
import { useCall } from './callStore'
import { DirectCall, type MediaEvent } from './media/directCall'
import type { MediaAdapter } from './media/mediaAdapter'
import { reduce } from './reduce'
import type { CallUi } from './system/callUi'
import type { NativeCallEvent, VoipPush } from './system/nativeEvents'
import type { TalkWire } from './talkWire'

interface CallParts {
  ui: CallUi
  media: MediaAdapter
  wire: TalkWire
  /**
   * A function, so that each push is judged by the session of that moment.
   */
  signedIn(): boolean
}

/** Turns what happens around a call into the reducer's events, and carries its effects out. */
export class CallController {
  readonly caps: CallCaps
  private readonly ui: CallUi
  private readonly media: MediaAdapter
  private readonly wire: TalkWire
  private readonly signedIn: () => boolean
  /**
   * At most one running timer for each name.
   */
  private readonly timers = new Map<CallTimer, ReturnType<typeof setTimeout>>()
  /**
   * Set together with `stopSignals` by `startMedia`, and cleared together with it by `stopMedia`.
   */
  private direct: DirectCall | null = null
  private stopSignals: (() => void) | null = null
  /** The system call interface has activated the audio path. */
  private audioActive = false
  private stops: (() => void)[] = []
  private started = false

  constructor({ ui, media, wire, signedIn }: CallParts) {
    this.ui = ui
    this.media = media
    this.wire = wire
    this.signedIn = signedIn
    this.caps = { system: ui.system, direct: media.supported }
  }

  /** Follows the hub and the system call interface. Only the first of several starts can stop that. */
  start(): () => void {
    if (this.started) return () => {}
    this.started = true
    const follow = (online: boolean) => this.dispatch({ type: online ? 'online' : 'offline' })
    // The present state is passed on first; the subscriptions below report what comes later.
    follow(this.wire.online())
    this.stops = [
      this.wire.onOnline(follow),
      this.wire.onFrame((frame) => this.onFrame(frame)),
      this.ui.subscribe((event) => this.onUi(event)),
    ]
    return () => this.stop()
  }

  /** Stops following. The call in hand, its timers and its media stay as they are. */
  stop(): void {
    // `splice(0)` empties the list while handing it over, so a second stop finds nothing left to
    // call.
    for (const stop of this.stops.splice(0)) stop()
    this.started = false
  }

  /** When both have called each other at once, the own ring gives way. */
  readonly accept = () => {
    // The order matters. The own call has to be given up first, because `takeWaitingRing` looks
    // for a ring only while the phase is idle or ended, and the accept needs that ring in the
    // state.
    if (this.ringDuringOwn()) this.hangup()
    this.takeWaitingRing()
    this.dispatch({ type: 'user.accept' })
  }
  readonly decline = () => {
    const ring = this.ringDuringOwn()
    // Goes straight to the wire, past the reducer, so the own outgoing call rings on.
    if (ring) return this.wire.decline(ring.call.callId)
    this.takeWaitingRing()
    this.dispatch({ type: 'user.decline' })
  }
  readonly hangup = () => this.dispatch({ type: 'user.hangup' })
  readonly toggleMic = () => this.dispatch({ type: 'user.mic' })
  readonly toggleCamera = () => this.dispatch({ type: 'user.camera' })
  readonly toggleSpeaker = () => this.dispatch({ type: 'user.speaker' })
  readonly reset = () => this.dispatch({ type: 'reset' })

  /**
   * The way by which every event reaches the reducer. It reads the state afresh each time and does
   * not wait for asynchronous effects.
   */
  dispatch(event: CallEvent): void {
    const { state, effects } = reduce(useCall.getState().call, event, this.caps)
    // Stored first: an effect may cause the next event at once.
    useCall.setState({ call: state })
    // An effect that dispatches at once runs that event to its end, effects included, before the
    // next effect of this loop.
    for (const effect of effects) this.run(effect)
  }

  private readonly ringDuringOwn = () =>
    useCall.getState().call.phase === 'outgoing' ? this.wire.ringing() : null

  /** The reducer passes over a ring that comes during another call, but its card stays when that is over. */
  private takeWaitingRing() {
    // A ring whose call id equals `owesDecline` is not taken up again. Any other waiting ring is
    // replayed as if its frame had just arrived.
    const { phase, owesDecline } = useCall.getState().call
    const ring = phase === 'idle' || phase === 'ended' ? this.wire.ringing() : null
    if (ring && ring.call.callId !== owesDecline) this.onFrame(ring)
  }

  onFrame(frame: HubFrame) {
    // Frames of other types fall through without an event.
    switch (frame.type) {
      case 'incoming': {
        const { callId, from } = frame.call
        return this.dispatch({ type: 'hub.incoming', callId, fromId: from, fromName: frame.fromName })
      }
      case 'ringing': {
        const { callId, to } = frame.call
        return this.dispatch({ type: 'hub.ringing', callId, toId: to, toName: this.wire.nameOf(to) })
      }
      case 'joined': {
        const { callId, mode } = frame.call
        // Any mode other than "p2p" counts as a room.
        return this.dispatch({ type: 'hub.joined', callId, mode: mode === 'p2p' ? 'p2p' : 'room' })
      }
      case 'declined':
        return this.dispatch({ type: 'hub.declined', callId: frame.callId })
      case 'ended':
        return this.dispatch({ type: 'hub.ended', callId: frame.callId, reason: frame.reason })
      case 'error':
        return this.dispatch({ type: 'hub.error', reason: frame.reason })
    }
  }

  onUi(event: NativeCallEvent) {
    switch (event.kind) {
      case 'push':
        return this.onPush(event.push)
      case 'answer':
        // Comes before the event, since the effects of answering may need the hub.
        this.wire.wake()
        return this.dispatch({ type: 'ui.answer', callId: event.callId })
      case 'end':
        return this.dispatch({ type: 'ui.end', callId: event.callId })
      case 'mute':
        return this.dispatch({ type: 'ui.mute', callId: event.callId, muted: event.muted })
      case 'audio':
        // Remembered even when there is no media yet: the system may activate audio before
        // `startMedia` runs, which then catches up from this flag.
        this.audioActive = event.active
        if (this.direct) this.media.audioSession(event.active)
        return
      case 'token':
        // The call root registers the new address.
        return
    }
  }

  private onPush(push: VoipPush) {
    const { callId } = push
    // Handled before the session is checked, so the end of a call reaches the reducer even when
    // nobody is signed in.
    if (push.type === 'end') return this.dispatch({ type: 'push.end', callId, reason: push.reason })
    // Ends the call at the system interface without an event, so the stored state does not change
    // for it.
    if (!this.signedIn()) return this.ui.end(callId, 'failed')
    this.wire.wake()
    const { from, video } = push
    this.dispatch({ type: 'push.ring', callId, fromId: from.id, fromName: from.name, video })
  }

  onMedia(event: MediaEvent) {
    // These three kinds carry nothing else and keep their names: "stalled" becomes
    // `media.stalled`.
    switch (event.kind) {
      case 'connected':
      case 'reconnecting':
      case 'stalled':
        return this.dispatch({ type: `media.${event.kind}` })
      case 'failed':
        return this.dispatch({ type: 'media.failed', why: event.why })
      case 'devices': {
        const { mic, camera, trouble } = event
        return this.dispatch({ type: 'media.devices', mic, camera, trouble })
      }
      case 'peer':
        return this.dispatch({ type: 'media.peer', mic: event.mic, camera: event.camera })
      case 'localVideo':
      case 'remoteVideo':
        // The kind is also the name of the store's field. Video addresses bypass the reducer, and
        // `stopMedia` sets them back to null.
        useCall.setState({ [event.kind]: event.url })
    }
  }

  /**
   * Effects marked `void` are started and not waited for. The microphone and camera effects do
   * nothing when there is no direct call.
   */
  run(effect: CallEffect) {
    const { wire, ui } = this
    switch (effect.do) {
      case 'hub.accept':
        return wire.accept(effect.callId)
      case 'hub.decline':
        return wire.decline(effect.callId)
      case 'hub.cancel':
        return wire.cancel(effect.callId)
      case 'hub.leave':
        return wire.leave(effect.callId)
      case 'hub.relay':
        return wire.relay(effect.callId)
      case 'hub.hold':
        return wire.hold(effect.on)
      case 'ui.incoming':
        return void ui.reportIncoming(effect.call)
      case 'ui.outgoing':
        return void ui.startOutgoing(effect.call)
      case 'ui.connected':
        return ui.reportConnected(effect.callId)
      case 'ui.end':
        return ui.end(effect.callId, effect.reason)
      case 'ui.mute':
        return ui.setMuted(effect.callId, effect.muted)
      case 'ui.speaker':
        return ui.setSpeaker(effect.on)
      case 'media.start':
        return this.startMedia(effect.callId, effect.initiator)
      case 'media.stop':
        return this.stopMedia()
      case 'media.mic':
        return this.direct?.setMic(effect.on)
      case 'media.camera':
        return void this.direct?.setCamera(effect.on)
      case 'timer.set':
        return this.setTimer(effect.name, effect.ms)
      case 'timer.clear':
        return this.clearTimer(effect.name)
    }
  }

  startMedia(callId: string, initiator: boolean): void {
    // Ends the previous direct call with its signal subscription, so that two never run side by
    // side.
    this.stopMedia()
    const direct = new DirectCall({
      media: this.media,
      iceServers: this.wire.iceServers(),
      initiator,
      send: (signal) => this.wire.signal(callId, signal),
      on: (event) => {
        // Events that an older direct call still sends after it was replaced or stopped are
        // dropped.
        if (this.direct === direct) this.onMedia(event)
      },
    })
    this.direct = direct
    // `dispatch` stores the state before it runs effects, so this is already the other person of
    // the call being started.
    const { peerId } = useCall.getState().call
    this.stopSignals = this.wire.onSignal((id, signal, from) => {
      // Anybody who knows the call's id could send a signal, so only the other person's count.
      if (id === callId && from === peerId) void direct.signal(signal)
    })
    if (this.audioActive) this.media.audioSession(true)
    // Started last: until `this.direct` is set its events would be dropped, and until the
    // subscription stands an answering signal would be missed.
    void direct.start()
  }

  stopMedia(): void {
    // Can be called with nothing running, as `startMedia` does for a first call.
    this.stopSignals?.()
    this.stopSignals = null
    this.direct?.close()
    this.direct = null
    const { localVideo, remoteVideo } = useCall.getState()
    // Leaves the store alone when no video was set, which spares its subscribers an update.
    if (localVideo || remoteVideo) useCall.setState({ localVideo: null, remoteVideo: null })
  }

  private setTimer(name: CallTimer, ms: number): void {
    // Setting a timer that is already running starts it anew with the new length.
    this.clearTimer(name)
    const fire = () => {
      // Removed before the event is sent, because its effects may set the same timer again.
      // Removing it afterwards would drop the new handle, and `clearTimer` could no longer stop
      // that one.
      this.timers.delete(name)
      this.dispatch({ type: 'timer', name })
      // The hub was waited for in vain, which only a call screen says by itself.
      if (name !== 'dismiss' && !useCall.getState().call.screen) this.wire.tellUnreachable()
    }
    this.timers.set(name, setTimeout(fire, ms))
  }

  clearTimer(name: CallTimer): void {
    // `clearTimeout` ignores undefined, so clearing a timer that is not set does no harm.
    clearTimeout(this.timers.get(name))
    this.timers.delete(name)
  }
}
