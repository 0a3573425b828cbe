import { isAppActive, onAppActivity } from '../platform/activity'
import { APP_BASE_URL } from '../service/origins'
import { deviceIdNow } from './deviceId'
import { TalkClient, type TalkClientOptions } from './talkClient'

export const TALK_SURFACE = 'mobile'
/** How long the socket outlives the app's time on screen. */
export const BACKGROUND_GRACE_MS = 30_000

/** The phone's socket to the talk hub: it sleeps while the app is in the background, unless a call needs it. */
export class MobileTalkClient extends TalkClient {
  private active = isAppActive()
  private held = false
  private sleep: ReturnType<typeof setTimeout> | undefined
  private readonly stopFollowing = onAppActivity((active) => {
    this.active = active
    if (this.active) this.connect()
    else this.settle()
  })

  constructor(handlers: Pick<TalkClientOptions, 'onMessage' | 'onOpen' | 'onClose'>) {
    super({ ...handlers, origin: APP_BASE_URL, surface: TALK_SURFACE, deviceId: deviceIdNow() })
  }

  /** Wakes the socket. In the background it falls asleep again after the grace. */
  override connect(): void {
    super.connect()
    this.settle()
  }

  /** A call keeps the socket awake for as long as it rings or lasts. */
  hold(held: boolean): void {
    this.held = held
    this.settle()
  }

  /** Ends the client for good. */
  override close(): void {
    this.stopFollowing()
    clearTimeout(this.sleep)
    super.close()
  }

  private settle(): void {
    clearTimeout(this.sleep)
    if (!this.active && !this.held) this.sleep = setTimeout(() => super.close(), BACKGROUND_GRACE_MS)
  }
}
