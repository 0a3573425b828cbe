// One mascot in a corner of any page, with one call.

import { toFace } from '../faces'
import { BOKO_TOKENS } from '../mark'
import { createRinger, RING_PERIOD_MS } from '../ring'
import { createBoko } from './createBoko'
import type { Point } from './gaze'
import { TOP_LAYER } from './styles'
import { listen } from './view/elements'
import type { Instance } from './view/instance'
import type { BokoOptions } from './view/options'

export const BOKO_HOST_ID = 'boko-mascot-host'

export type Corner = `${'top' | 'bottom'}-${'left' | 'right'}`

export interface MountOptions extends BokoOptions {
  /** A corner, which it keeps when the window is resized, or the point of its top left corner. */
  at?: Corner | Point
  /** The distance from the window's edges in a corner, in pixels. */
  margin?: number
  into?: Element
  /** Unless false, a shadow root keeps the page's styles and the mascot's apart. */
  shadow?: boolean
  draggable?: boolean
}

export type Embed = Omit<Instance, 'frame' | 'sleepFor'>

let current: Embed | null = null

/**
 * Works out the top left corner of the cube, not its centre, in window coordinates.
 */
export function cornerPoint(
  corner: Corner,
  size: number,
  margin: number,
  viewport: { width: number; height: number },
): Point {
  // The cube's own size comes off as well as the margin: in a window 1024 wide, 1024 - 48 - 24
  // gives 952. In one 60 wide that would be -12, so the margin takes over and the cube's left or
  // top edge stays in view.
  const far = (extent: number) => Math.max(margin, extent - size - margin)
  return {
    x: corner.endsWith('right') ? far(viewport.width) : margin,
    y: corner.startsWith('bottom') ? far(viewport.height) : margin,
  }
}

function makeDraggable(mascot: Instance): (() => void)[] {
  const { el } = mascot
  // Reads the place back from the style, where "952px" parses to 952; a property not yet set
  // parses to NaN and counts as 0.
  const placed = (axis: string) => Number.parseFloat(el.style.getPropertyValue(`--boko-${axis}`)) || 0
  /** From the pointer to the cube's corner, while it is held. */
  let grip: Point | null = null
  const letGo = () => {
    grip = null
  }
  el.toggleAttribute('data-grab', true)
  return [
    listen(el, 'pointerdown', (event) => {
      if (event.button !== 0) return
      // Held at 960, 700 with the cube at 952, 696, the grip is -8, -4. A move to 860, 500 then
      // puts the cube at 852, 496, so it doesn't jump under the pointer.
      grip = { x: placed('x') - event.clientX, y: placed('y') - event.clientY }
      event.preventDefault()
      // With the pointer captured, a fast drag that leaves the cube still sends its moves here.
      // The call is optional because some DOMs, such as jsdom, lack the method.
      el.setPointerCapture?.(event.pointerId)
    }),
    listen(el, 'pointermove', (event) => {
      if (!grip) return
      // Without instant, the 520 ms transition of a placed mascot would make the cube trail behind
      // the pointer.
      mascot.moveTo(event.clientX + grip.x, event.clientY + grip.y, { instant: true })
      mascot.wake()
    }),
    listen(el, 'pointerup', letGo),
    listen(el, 'pointercancel', letGo),
  ]
}

function createEmbed(options: MountOptions): Embed {
  const { size = 48, margin = 24, at = 'bottom-right', zIndex = TOP_LAYER } = options
  const host = document.createElement('div')
  host.id = BOKO_HOST_ID
  // Resets what the host would inherit from the page, since inherited values pass into a shadow
  // root too.
  host.style.cssText = 'all: initial; position: static'
  const parent = options.into ?? document.body
  parent.append(host)
  const root = options.shadow === false ? host : host.attachShadow({ mode: 'open' })

  const position = () =>
    typeof at === 'string'
      ? cornerPoint(at, size, margin, { width: window.innerWidth, height: window.innerHeight })
      : at
  // The options are spread first, so the defaults and the embed's own root and placement win over
  // what the caller passed.
  const mascot = createBoko({ ...options, size, root, placed: true, position: position(), zIndex })

  const undo = options.draggable ? makeDraggable(mascot) : []
  if (typeof at === 'string') {
    // Works the corner out anew from the window's present size; a mascot that was dragged away
    // goes back there too.
    const backToCorner = () => mascot.moveTo(position(), undefined, { instant: true })
    window.addEventListener('resize', backToCorner)
    undo.push(() => window.removeEventListener('resize', backToCorner))
  }

  const embed: Embed = {
    el: mascot.el,
    // A getter, because a copied value would stay at the face of the moment of mounting.
    get face() {
      return mascot.face
    },
    setFace: mascot.setFace.bind(mascot),
    say: mascot.say.bind(mascot),
    speak: mascot.speak.bind(mascot),
    ring: mascot.ring.bind(mascot),
    moveTo: mascot.moveTo.bind(mascot),
    lookAt: mascot.lookAt.bind(mascot),
    wake: mascot.wake.bind(mascot),
    keepAwake: mascot.keepAwake.bind(mascot),
    suspend: mascot.suspend.bind(mascot),
    setSize: mascot.setSize.bind(mascot),
    refit: mascot.refit.bind(mascot),
    destroy() {
      // Emptying the list as it is read means that a second call finds no listener left to remove.
      for (const stop of undo.splice(0)) stop()
      mascot.destroy()
      host.remove()
      // A handle kept from an earlier mount may be destroyed late, and must not clear the mascot
      // that has replaced it.
      if (current === embed) current = null
    },
  }
  return embed
}

/** Puts a mascot on the page, in place of the one mounted before. */
export function mount(options: MountOptions = {}): Embed {
  if (typeof document === 'undefined') throw new Error('BOKO.mount: no document')
  // The old mascot goes first, so that two hosts with the same id don't stand on the page
  // together.
  destroy()
  current = createEmbed(options)
  return current
}

export const instance = (): Embed | null => current

export function destroy(): void {
  current?.destroy()
}

/** Acts on the page's mascot, which is mounted at first use. */
function withEmbed(act: (embed: Embed) => void): Embed {
  const embed = current ?? mount()
  act(embed)
  // Gives back the embed rather than the result of the act, so that calls can be chained.
  return embed
}

export const say = (...args: Parameters<Embed['say']>) => withEmbed((embed) => embed.say(...args))
export const setFace = (name: string) => withEmbed((embed) => embed.setFace(name))
export const moveTo = (...args: Parameters<Embed['moveTo']>) => withEmbed((embed) => embed.moveTo(...args))
export const lookAt = (target?: Point | Element | null) => withEmbed((embed) => embed.lookAt(target))
export const ring = (on: boolean) => withEmbed((embed) => embed.ring(on))

export const BOKO = {
  version: '0.1.0',
  mount,
  say,
  setFace,
  moveTo,
  lookAt,
  ring,
  destroy,
  instance,
  createRinger,
  RING_PERIOD_MS,
  create: createBoko,
  toFace,
  tokens: BOKO_TOKENS,
}

export default BOKO
