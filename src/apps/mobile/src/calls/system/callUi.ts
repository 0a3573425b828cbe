/*
 * Puts the device's call interface behind one type, CallUi, whose methods neither throw nor
 * reject. nativeCallUi adapts a native module to it by turning failures into false or null, and
 * noCallUi answers the same calls where there is no such interface. Callers can therefore use
 * either one without a check, and read `system` where the difference matters.
 */
import type { SystemCall, SystemEndReason } from '../callState'
import { type NativeCallEvent, readNativeEvent } from './nativeEvents'

/** Where the push service rings this device. */
export interface VoipAddress {
  token: string
  sandbox: boolean
}

/** The device's own call interface, which rings over a locked screen. Nothing of it throws or rejects. */
export interface CallUi {
  /** Whether the device has one. */
  system: boolean
  /**
   * Resolves to false if the system did not take the call, be it through a failure or for want of
   * an interface.
   */
  reportIncoming(call: SystemCall): Promise<boolean>
  startOutgoing(call: SystemCall): Promise<boolean>
  reportConnected(callId: string): void
  end(callId: string, reason: SystemEndReason): void
  setMuted(callId: string, muted: boolean): void
  setSpeaker(on: boolean): void
  voipAddress(): Promise<VoipAddress | null>
  subscribe(listener: (event: NativeCallEvent) => void): () => void
}

/**
 * The native side takes its arguments by position and may reject, so nativeCallUi wraps each of
 * its promises.
 */
export interface NativeCallModule {
  reportIncoming(callId: string, name: string, handle: string, video: boolean): Promise<unknown>
  startOutgoing(callId: string, name: string, handle: string, video: boolean): Promise<unknown>
  connected(callId: string): Promise<unknown>
  end(callId: string, reason: SystemEndReason): Promise<unknown>
  setMuted(callId: string, muted: boolean): Promise<unknown>
  setSpeaker(on: boolean): Promise<unknown>
  state(): Promise<{ token?: string | null; sandbox: boolean; audioActive: boolean }>
  addListener(name: 'event', listener: (raw: unknown) => void): { remove(): void }
}

export const noCallUi: CallUi = {
  system: false,
  reportIncoming: async () => false,
  startOutgoing: async () => false,
  reportConnected() {},
  end() {},
  setMuted() {},
  setSpeaker() {},
  voipAddress: async () => null,
  subscribe: () => () => {},
}

/**
 * The action is called inside the try, so an error thrown before there is a promise gives false as
 * well.
 */
async function works(action: () => Promise<unknown>): Promise<boolean> {
  try {
    await action()
    return true
  } catch {
    return false
  }
}

export function nativeCallUi(module: NativeCallModule): CallUi {
  const state = async () => {
    try {
      return await module.state()
    } catch {
      return null
    }
  }
  return {
    system: true,
    reportIncoming: ({ callId, name, handle, video }) =>
      works(() => module.reportIncoming(callId, name, handle, video)),
    startOutgoing: ({ callId, name, handle, video }) =>
      works(() => module.startOutgoing(callId, name, handle, video)),
    // Nobody waits for the result here; works still catches a rejection, which would otherwise go
    // unhandled.
    reportConnected: (callId) => void works(() => module.connected(callId)),
    end: (callId, reason) => void works(() => module.end(callId, reason)),
    setMuted: (callId, muted) => void works(() => module.setMuted(callId, muted)),
    setSpeaker: (on) => void works(() => module.setSpeaker(on)),
    async voipAddress() {
      // A failed state and a missing or empty token both give null: there is no address to ring.
      const now = await state()
      return now?.token ? { token: now.token, sandbox: now.sandbox } : null
    },
    subscribe(listener) {
      // The state is asked for asynchronously and may arrive after unsubscribing; this flag keeps
      // the listener from being called then.
      let listens = true
      // The listener is attached before the state is read, so a change in between is not missed.
      // Audio may thus be reported active twice, which a listener has to bear.
      const events = module.addListener('event', (raw) => {
        const event = readNativeEvent(raw)
        // A raw event that readNativeEvent gives nothing for is dropped.
        if (event) listener(event)
      })
      // A call answered on the locked screen has its audio before the app listens.
      void state().then((now) => {
        if (listens && now?.audioActive) listener({ kind: 'audio', active: true })
      })
      return () => {
        listens = false
        events.remove()
      }
    },
  }
}

/** This build has no native call module: the overlay carries every call. */
export const callUi = (): CallUi => noCallUi
