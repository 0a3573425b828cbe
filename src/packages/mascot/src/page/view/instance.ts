/*
 * Joins the parts of one mascot and is what the shared frame loop drives. The constructor
 * furnishes the element, builds the parts and joins the loop; from then on `frame` moves the mood,
 * works out the pose and paints on a change, while `sleepFor` tells the loop how long it may rest.
 * Public calls go through `hurry` or test `dead`, so they do nothing after `destroy`. The parts
 * share one element and answer through callbacks, and `mood` is replaced rather than edited, so
 * comparing references shows a change.
 */
import { type Blink, blinkSchedule, eyesShutAt, untilLidChange } from '../../blink'
import { FACES, type FaceName, frameAt, toFace, untilFrameChange } from '../../faces'
import { initAvatarFromPage, onAvatarChange } from '../avatars'
import type { Point } from '../gaze'
import { initialMood, type MoodState, nudge, SLEEP_AFTER, setFace, TALK_LINGER, tick, wake } from '../mood'
import { DreamCloud } from './dreamCloud'
import { centreOf, flushStyles, furnish, isElement, listen, oneShot, vacate } from './elements'
import { Eyes } from './eyes'
import type { BokoOptions, MoveOptions } from './options'
import { Painter, type Pose } from './painter'
import { Petting } from './petting'
import {
  asksForStillness,
  clock,
  hasFrames,
  hurryPump,
  joinPump,
  leavePump,
  type Pumped,
  watchPointer,
} from './pump'
import { type SayOptions, Speech } from './speech'

const PLANNED_BLINKS = 400
const POP_MS = 400
const SHAKE_MS = 500

/** One mascot on a page. It only switches attributes and properties; all motion is the stylesheet's. */
export class Instance implements Pumped {
  /**
   * Blink times in `plan` count from here, so the clock reading is reduced by `t0` before the plan
   * is asked.
   */
  private readonly t0 = clock()
  private readonly still = asksForStillness()
  private readonly plan: readonly Blink[]
  private readonly owned: boolean
  private readonly painter: Painter
  private readonly eyes: Eyes
  private readonly speech: Speech
  private readonly petting: Petting | null
  private readonly cloud: DreamCloud | null
  private readonly pop: ReturnType<typeof oneShot>
  private readonly shake: ReturnType<typeof oneShot>
  /**
   * Takes back listeners and subscriptions; `destroy` runs each one once.
   */
  private readonly undo: (() => void)[] = []
  private mood: MoodState
  private pose: Pose = { shut: false, mouth: -1, roll: -1 }
  private size = 0
  /**
   * Set by `keepAwake`. While true, `frame` wakes the mood each time and `faceEndsAt` plans no
   * falling asleep.
   */
  private kept = false
  private dead = false
  private instantRequest: number | undefined

  constructor(
    readonly el: HTMLElement,
    options: BokoOptions,
  ) {
    const { seed = Math.floor(Math.random() * 2147483647) } = options
    const look = options.look === 'matrix' ? 'matrix' : 'classic'
    const follow = options.followCursor !== false && !this.still
    const elements = furnish(el, options.className)

    // True when the element did not come from the page's options. `destroy` then removes it; a
    // lent one is only emptied and handed back.
    this.owned = el !== options.el
    this.mood = initialMood(this.t0, toFace(options.face))
    this.plan = blinkSchedule(seed, PLANNED_BLINKS)
    this.painter = new Painter(elements, look, options.avatar === true)
    this.eyes = new Eyes(el, follow)
    this.speech = new Speech(elements, (name) => this.setFace(name))
    this.cloud =
      options.dreaming === false || this.still
        ? null
        : new DreamCloud(elements, seed, options.dreams, options.onDream)
    this.petting =
      options.pet === false
        ? null
        : new Petting(el, this.still, {
            wake: () => this.wake(),
            tickle: () => this.show(nudge(this.mood, 'wink', clock())),
            love: () => this.setFace('loved'),
          })
    this.pop = oneShot(elements.face, 'is-pop', POP_MS)
    this.shake = oneShot(el, 'is-wake', SHAKE_MS)

    el.dataset.look = look
    this.setSize(options.size ?? 40)
    if (options.zIndex != null) el.style.setProperty('--boko-z', String(options.zIndex))
    if (options.placed) {
      el.toggleAttribute('data-placed', true)
      this.place(options.position ?? { x: 24, y: 24 }, true)
    }
    if (options.avatar === true) {
      initAvatarFromPage()
      this.undo.push(onAvatarChange(() => this.paint(true)))
    }
    this.listenToPointer(elements.cloud)
    this.paint(false)
    if (follow) this.undo.push(watchPointer())
    joinPump(this)
  }

  get face(): FaceName {
    return this.mood.face
  }

  /** Shows a face, by name or alias. */
  setFace(name: string): void {
    if (this.hurry()) this.show(setFace(this.mood, toFace(name), clock()))
  }

  /** Shows a line in the bubble; without a text, closes the bubble. */
  say(text?: string | null, options: SayOptions = {}): void {
    if (!this.hurry()) return
    // The base is passed, not the face of the moment: a line opened during a wink over `calm` goes
    // back to `calm` when it closes.
    if (text) this.speech.open(text, this.mood.base, options)
    else this.speech.close()
  }

  /** Moves the mouth for this long; 0 stops it. */
  speak(ms: number): void {
    if (!this.hurry()) return
    if (ms > 0) {
      const now = clock()
      if (!this.still) this.speech.moveMouth(now, now + ms)
      return
    }
    // With both times at 0, `mouthAt` answers -1 from now on. The pose is also reset and painted
    // here, so the mouth closes at once and not only in the next frame.
    this.speech.moveMouth(0, 0)
    this.pose.mouth = -1
    this.paint(false)
  }

  /** Shakes like a bell, without a sound. */
  ring(on: boolean): void {
    if (!this.hurry()) return
    if (on) this.wake()
    this.el.toggleAttribute('data-ring', Boolean(on))
  }

  /** In placed mode: sends the top left corner to a point, or the centre to an element's centre. */
  moveTo(x: number | Point | Element, y?: number, options: MoveOptions = {}): void {
    if (!this.hurry()) return
    const to = typeof x === 'number' ? { x, y: y ?? 0 } : x
    this.place(isElement(to) ? this.cornerOver(to) : to, options.instant)
  }

  /** Without a target the eyes go back to the pointer. */
  lookAt(target?: Point | Element | null): void {
    if (this.hurry()) this.eyes.target = target ?? null
  }

  wake(): void {
    if (!this.hurry()) return
    // Read before `show` replaces the mood, since afterwards the face no longer tells whether
    // there was a sleep to end.
    const slept = this.face === 'sleep'
    this.show(wake(this.mood, clock()))
    if (!slept) return
    this.cloud?.endDreams()
    if (!this.still) this.shake.play()
  }

  keepAwake(on: boolean): void {
    if (!this.hurry()) return
    this.kept = on
    if (on) this.wake()
  }

  /** Holds the mascot where it stands, for instance while its page is hidden. */
  suspend(on: boolean): void {
    // Only the frames stop. Timers already running, such as the one that closes the bubble, go on.
    if (this.dead) return
    this.el.classList.toggle('is-suspended', Boolean(on))
    if (on) leavePump(this)
    else joinPump(this)
  }

  setSize(px: number): void {
    if (this.dead) return
    this.size = px
    this.el.style.setProperty('--boko-size', `${px}px`)
    // The centre moves with the size, so the cached one would aim the eyes from the wrong spot.
    this.eyes.forgetCentre()
  }

  /** For the page to call after it scrolled or changed its layout. */
  refit(): void {
    if (this.dead) return
    this.eyes.forgetCentre()
    this.speech.fitBubble()
    this.cloud?.fitDream()
  }

  destroy(): void {
    if (this.dead) return
    // Set before the cleanup, so a callback that still arrives finds a dead mascot and paints
    // nothing.
    this.dead = true
    leavePump(this)
    for (const undo of this.undo.splice(0)) undo()
    for (const timed of [this.speech, this.petting, this.pop, this.shake]) timed?.stop()
    this.cancelInstantRequest()
    if (this.owned) this.el.remove()
    else vacate(this.el)
  }

  frame(now: number): void {
    if (this.dead) return
    // Noted before the forced wake below. `before` is taken after that wake, so comparing moods
    // alone would miss this change and leave the sleeping face drawn.
    const roused = this.kept && this.face === 'sleep'
    if (this.kept) this.mood = wake(this.mood, now)
    this.petting?.endIfPaused(now)

    // Read ahead of the mood, because `tick` is told whether the mascot is speaking or has a
    // bubble up.
    const mouth = this.speech.mouthAt(now)
    const before = this.mood
    this.mood = tick(before, now, mouth >= 0 || this.speech.bubbleUp)
    const moodChanged = roused || this.mood !== before
    // Under reduced motion only a change of mood is drawn; blinks, mouth, dreams and gaze are
    // passed over.
    if (this.still) {
      if (moodChanged) this.paint(false)
      return
    }

    const shut = FACES[this.face].blinks && eyesShutAt(this.plan, now - this.t0)
    const roll = frameAt(this.face, now - this.mood.since)
    const last = this.pose
    this.pose = { shut, mouth, roll }
    if (moodChanged || shut !== last.shut || mouth !== last.mouth || roll !== last.roll)
      this.paint(moodChanged)
    this.cloud?.dream(now, this.mood)
    this.eyes.aim(now, this.face, this.size)
  }

  sleepFor(now: number): number {
    if (this.dead) return Infinity
    // A moving mouth, a stroke under way and a target element need a look in every frame, so no
    // rest is offered.
    if (this.speech.mouthAt(now) >= 0 || this.petting?.underWay || this.eyes.tracksElement) return 0
    if (this.still) return Infinity
    // The nearest of the four deadlines wins: with a lid change in 300 ms, a face ending in 250
    // and the others later, the answer is 250. One that has already passed would be negative and
    // becomes 0.
    const soonest = Math.min(
      untilLidChange(this.plan, now - this.t0),
      untilFrameChange(this.face, now - this.mood.since),
      this.faceEndsAt() - now,
      this.cloud?.sleepFor(now) ?? Infinity,
    )
    return Math.max(0, soonest)
  }

  private faceEndsAt(): number {
    const { face, base, since, active } = this.mood
    // A face other than the base is a passing one and lasts for its `hold`: shown at 2000 with a
    // hold of 1500, it ends at 3500. Below that, a calm mascot is due to sleep unless kept awake,
    // and a talking one to stop unless its bubble is up.
    if (face !== base) return since + FACES[face].hold
    if (base === 'calm' && !this.kept) return active + SLEEP_AFTER
    if (base === 'talk' && !this.speech.bubbleUp) return since + TALK_LINGER
    return Infinity
  }

  /** Asks for a frame soon, and answers whether there is still a mascot to change. */
  private hurry(): boolean {
    hurryPump()
    return !this.dead
  }

  private show(mood: MoodState) {
    // The same object means that nothing changed, so it costs no paint and no pop.
    if (mood === this.mood) return
    this.mood = mood
    this.paint(true)
  }

  private paint(withPop: boolean) {
    // The painter answers true only for another face. A blink or a mouth frame is therefore drawn
    // without a pop.
    if (this.dead || !this.painter.paint(this.face, this.pose)) return
    this.eyes.pointArm(this.face)
    if (withPop && !this.still) this.pop.play()
  }

  private cornerOver(element: Element): Point {
    const { x, y } = centreOf(element)
    // Half the size is taken off each way: a centre at 300, 200 with a size of 40 gives the corner
    // 280, 180.
    return { x: x - this.size / 2, y: y - this.size / 2 }
  }

  private place({ x, y }: Point, instant = false) {
    const { el } = this
    // A callback left from an earlier jump would take `data-instant` off in the middle of this
    // one.
    this.cancelInstantRequest()
    el.toggleAttribute('data-instant', instant || this.still)
    el.style.setProperty('--boko-x', `${Math.round(x)}px`)
    el.style.setProperty('--boko-y', `${Math.round(y)}px`)
    this.refit()
    // Under reduced motion the attribute stays on, so later moves jump as well.
    if (!instant || this.still || !hasFrames()) return
    // Frame callbacks run before styles are applied: unflushed, the jump would glide after all.
    flushStyles(el)
    this.instantRequest = requestAnimationFrame(() => el.removeAttribute('data-instant'))
  }

  private cancelInstantRequest() {
    if (this.instantRequest !== undefined) cancelAnimationFrame(this.instantRequest)
    this.instantRequest = undefined
  }

  private listenToPointer(cloudElement: HTMLElement) {
    const { el, petting, cloud, undo } = this
    // The cloud is a child of the cube. If reaching it woke the mascot, no dream could ever be pressed.
    let onCloud = false
    // Browsers send `pointerover` before `pointerenter`, so `onCloud` is up to date when the next
    // listener reads it. As it bubbles, it also follows the pointer between the cube's children.
    undo.push(
      listen(el, 'pointerover', (event) => {
        onCloud = event.composedPath().includes(cloudElement)
      }),
      listen(el, 'pointerenter', () => onCloud || this.wake()),
      listen(el, 'pointerdown', () => this.wake()),
      // Only at the end of a journey is it known how much room the bubble has there.
      listen(
        el,
        'transitionend',
        ({ propertyName }) => ['left', 'top'].includes(propertyName) && this.refit(),
      ),
    )
    if (cloud)
      undo.push(listen(cloudElement, 'pointerdown', (event) => cloud.press(event, () => this.wake())))
    if (!petting) return
    // Moves over the cloud do not count as petting, which would wake the mascot and end the dream.
    undo.push(listen(el, 'pointermove', (event) => onCloud || petting.petMove(event), { passive: true }))
    for (const type of ['pointerleave', 'pointercancel', 'pointerdown'] as const)
      undo.push(listen(el, type, () => petting.petEnd()))
  }
}
