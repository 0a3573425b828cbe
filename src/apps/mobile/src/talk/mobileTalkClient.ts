import type { ClientFrame } from '@corvane/core/talk/frames'
import { pageOrigin, TalkClient, type TalkClientOptions } from '@corvane/core/talk/talkClient'
import { isAppActive, onAppActivity } from '../platform/activity'
import { openSocket } from '../platform/streams/socket'
import { APP_BASE_URL } from '../service/origins'
import { deviceIdNow } from './deviceId'

export const TALK_SURFACE = 'mobile'
/** How long the socket outlives the app's time on screen. */
export const BACKGROUND_GRACE_MS = 30_000
/** How long the hub may take to answer over the socket. */
export const ANSWER_LIMIT_MS = 12_000
/** A page of messages is long, and the line may be slow. */
const PAGE_LIMIT_MS = 30_000

/** How many times longer it may all take at most, on a line that has proved slow. */
const MAX_PATIENCE = 8

/** What the hub always answers: the pages, and whatever else a person waits for. */
const PAGES: readonly ClientFrame['type'][] = ['conversations', 'history']
const ANSWERED: readonly ClientFrame['type'][] = [
  'ring',
  'accept',
  'decline',
  'cancel',
  'leave',
  'callRelay',
  'roomOpen',
  'roomJoin',
  'roomLeave',
  'openDm',
  'createGroup',
  'say',
  'react',
]

export const talkOrigin = (): string => APP_BASE_URL || pageOrigin()

interface MobileTalkClientOptions
  extends Omit<TalkClientOptions, 'surface' | 'pingMs' | 'pongMs' | 'maxBackoffMs'> {
  backgroundGraceMs?: number
  /** Tells when the app comes to the screen and leaves it: the platform unless given, nobody when null. */
  appState?: typeof onAppActivity | null
  /** Called when a socket is replaced that looked open and did not bring what somebody waits for. */
  onDead?: () => void
}

/**
 * The phone's socket to the talk hub: it sleeps while the app is in the background, unless a call needs it. One over
 * which nothing at all comes when an answer is due may be dead and look open, so another takes its place.
 */
export class MobileTalkClient extends TalkClient {
  private active: boolean
  private held = false
  private disposed = false
  private sleep: { timer: ReturnType<typeof setTimeout>; dueAt: number } | null = null
  private answer: { timer: ReturnType<typeof setTimeout>; dueAt: number } | null = null
  /** Grows with each silent socket until the list gets through: a long one on a slow line needs more time. */
  private patience = 1
  private isOpen = false
  private readonly graceMs: number
  private readonly onDead: (() => void) | undefined
  private readonly stopFollowing: (() => void) | undefined

  constructor(options: MobileTalkClientOptions) {
    const { backgroundGraceMs = BACKGROUND_GRACE_MS, appState, onDead, ...shared } = options
    const { origin = talkOrigin(), deviceId = deviceIdNow() } = shared
    const onMessage: TalkClientOptions['onMessage'] = (frame) => {
      this.expectNothing()
      if (frame.type === 'conversations') this.patience = 1
      shared.onMessage(frame)
      if (this.isSleepDue()) this.fallAsleep()
    }
    const onOpen = () => {
      this.isOpen = true
      shared.onOpen?.()
    }
    const onClose = () => {
      this.isOpen = false
      this.expectNothing()
      shared.onClose?.()
    }
    super({ ...shared, origin, deviceId, onMessage, onOpen, onClose, surface: TALK_SURFACE }, openSocket)
    this.graceMs = backgroundGraceMs
    this.onDead = onDead
    this.active = appState !== undefined || isAppActive()
    this.stopFollowing = (appState === undefined ? onAppActivity : appState)?.((active) => {
      if (this.isSleepDue()) this.fallAsleep()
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

  /** Off the screen nobody reads what comes. Past the grace the socket is over, though no timer has ended it. */
  override send(frame: ClientFrame): void {
    const isUnseen = frame.type === 'read' && !isAppActive()
    if (isUnseen || this.isSleepDue()) return
    super.send(frame)
    if (ANSWERED.includes(frame.type)) this.expectAnswer(ANSWER_LIMIT_MS, frame.type !== 'decline')
    if (PAGES.includes(frame.type)) this.expectAnswer(PAGE_LIMIT_MS)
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

  /** Not every hub answers a decline, and nobody waits for that: then the person is not told either. */
  private expectAnswer(pauseMs: number, isWaitedFor = true): void {
    const limitMs = pauseMs * this.patience
    const dueAt = Date.now() + limitMs
    if (!this.isOpen || (this.answer && this.answer.dueAt <= dueAt)) return
    this.expectNothing()
    this.answer = { timer: setTimeout(() => this.replace(isWaitedFor), limitMs), dueAt }
  }

  private expectNothing(): void {
    if (this.answer) clearTimeout(this.answer.timer)
    this.answer = null
  }

  private replace(isWaitedFor: boolean): void {
    this.answer = null
    // Off the screen it is about to sleep anyway.
    if (!this.active && !this.held) return
    this.patience = Math.min(2 * this.patience, MAX_PATIENCE)
    super.close()
    this.connect()
    if (isWaitedFor) this.onDead?.()
  }

  private armSleep(): void {
    if (this.disposed || this.active || this.held || this.sleep) return
    const timer = setTimeout(() => this.fallAsleep(), this.graceMs)
    this.sleep = { timer, dueAt: Date.now() + this.graceMs }
  }

  /** Android runs no timers in the background, but it delivers frames: so the clock is asked at each of them. */
  private isSleepDue(): boolean {
    return this.sleep !== null && Date.now() >= this.sleep.dueAt
  }

  private fallAsleep(): void {
    this.cancelSleep()
    super.close()
  }

  private cancelSleep(): void {
    if (this.sleep) clearTimeout(this.sleep.timer)
    this.sleep = null
  }
}

export const createTalkClient = (options: MobileTalkClientOptions): MobileTalkClient =>
  new MobileTalkClient(options)
