import { pageOrigin, TalkClient, type TalkClientOptions } from '@corvane/core/talk/talkClient'
import { isAppActive, onAppActivity } from '../platform/activity'
import { openSocket } from '../platform/streams/socket'
import { APP_BASE_URL } from '../service/origins'
import { deviceIdNow } from './deviceId'

export const TALK_SURFACE = 'mobile'
/** How long the socket outlives the app's time on screen. */
export const BACKGROUND_GRACE_MS = 30_000

export const talkOrigin = (): string => APP_BASE_URL || pageOrigin()

interface MobileTalkClientOptions
  extends Omit<TalkClientOptions, 'surface' | 'pingMs' | 'pongMs' | 'maxBackoffMs'> {
  backgroundGraceMs?: number
  /** Tells when the app comes to the screen and leaves it: the platform unless given, nobody when null. */
  appState?: typeof onAppActivity | null
}

/** The phone's socket to the talk hub: it sleeps while the app is in the background, unless a call needs it. */
export class MobileTalkClient extends TalkClient {
  private active: boolean
  private held = false
  private disposed = false
  private sleep: ReturnType<typeof setTimeout> | null = null
  private readonly graceMs: number
  private readonly stopFollowing: (() => void) | undefined

  constructor(options: MobileTalkClientOptions) {
    const { backgroundGraceMs = BACKGROUND_GRACE_MS, appState, ...shared } = options
    const { origin = talkOrigin(), deviceId = deviceIdNow(), webSocketImpl = openSocket } = shared
    super({ ...shared, origin, deviceId, webSocketImpl, surface: TALK_SURFACE })
    this.graceMs = backgroundGraceMs
    this.active = appState !== undefined || isAppActive()
    this.stopFollowing = (appState === undefined ? onAppActivity : appState)?.((active) => {
      this.active = active
      if (active) this.wake()
      else this.armSleep()
    })
  }

  /** A socket that is opened in the background falls asleep after the grace, like any other. */
  override connect(): void {
    if (this.disposed) return
    super.connect()
    this.armSleep()
  }

  /** Brings the socket up at once, with the whole grace before it. */
  wake(): void {
    this.cancelSleep()
    this.reconnectNow()
  }

  /** A call keeps the socket awake for as long as it rings or lasts. */
  hold(held: boolean): void {
    this.held = held
    if (held) this.cancelSleep()
    else this.armSleep()
  }

  /** Ends the client for good. */
  override close(): void {
    this.disposed = true
    this.cancelSleep()
    this.stopFollowing?.()
    super.close()
  }

  private armSleep(): void {
    if (this.disposed || this.active || this.held || this.sleep) return
    this.sleep = setTimeout(() => {
      this.sleep = null
      super.close()
    }, this.graceMs)
  }

  private cancelSleep(): void {
    if (this.sleep) clearTimeout(this.sleep)
    this.sleep = null
  }
}

export const createTalkClient = (options: MobileTalkClientOptions): MobileTalkClient =>
  new MobileTalkClient(options)
