import { placeBubble } from '../bubble'
import type { Point } from '../gaze'
import type { Timer } from './pump'

export interface Elements {
  cube: HTMLElement
  face: HTMLElement
  sign: HTMLElement
  bubble: HTMLElement
  cloud: HTMLElement
}

/** A new span for use inside `owner`; not yet attached. */
export function span(owner: Element, className: string, text = ''): HTMLElement {
  return Object.assign(owner.ownerDocument.createElement('span'), { className, textContent: text })
}

/** Turns an element into a mascot; what it held before is gone. */
export function furnish(cube: HTMLElement, className = ''): Elements {
  cube.classList.add('boko-mascot', ...className.split(/\s+/).filter(Boolean))
  cube.setAttribute('aria-hidden', 'true')
  const face = span(cube, 'boko-face')
  const sign = span(cube, 'boko-zzz', 'z')
  const bubble = span(cube, 'boko-bubble')
  const cloud = span(cube, 'boko-dream')
  cube.replaceChildren(face, span(cube, 'boko-arm'), sign, bubble, cloud)
  return { cube, face, sign, bubble, cloud }
}

/** Hands an element back to the page that lent it. */
export function vacate(cube: HTMLElement): void {
  cube.classList.remove('boko-mascot')
  for (const name of ['face', 'arm', 'ring', 'pet', 'dream', 'dream-open', 'dream-below'])
    cube.removeAttribute(`data-${name}`)
  cube.replaceChildren()
}

export const isElement = (target: Point | Element): target is Element => 'getBoundingClientRect' in target

export function centreOf(element: Element): Point {
  const { left, top, width, height } = element.getBoundingClientRect()
  return { x: left + width / 2, y: top + height / 2 }
}

/** Makes the browser take in the styles as they are now, before they change again. */
export const flushStyles = (element: HTMLElement): void => void element.offsetWidth

export function listen<K extends keyof HTMLElementEventMap>(
  element: HTMLElement,
  type: K,
  handler: (event: HTMLElementEventMap[K]) => void,
  options?: AddEventListenerOptions,
): () => void {
  element.addEventListener(type, handler, options)
  return () => element.removeEventListener(type, handler)
}

/** Keeps the bubble or the cloud inside the window. */
export function fit(
  cube: HTMLElement,
  balloon: HTMLElement,
  shiftProperty: string,
  belowAttribute: string,
): void {
  if (typeof window === 'undefined') return
  // Its layout size: its box on screen is still scaled down while it opens.
  const size = { width: balloon.offsetWidth, height: balloon.offsetHeight }
  const viewport = { x: window.innerWidth, y: window.innerHeight }
  const { dx, below } = placeBubble(cube.getBoundingClientRect(), size, viewport)
  balloon.style.setProperty(shiftProperty, `${Math.round(dx)}px`)
  cube.toggleAttribute(belowAttribute, below)
}

/** An animation of the stylesheet that plays once for each time its class is put on. */
export function oneShot(element: HTMLElement, className: string, ms: number) {
  let timer: Timer
  function stop() {
    clearTimeout(timer)
    element.classList.remove(className)
  }
  function play() {
    stop()
    flushStyles(element)
    element.classList.add(className)
    timer = setTimeout(stop, ms)
  }
  return { play, stop }
}
