// One loop drives every mascot of a page. It sleeps until the earliest thing that any of them has due.

import type { Point } from '../gaze'

export interface Pumped {
  frame(now: number): void
  /** How long, in ms, until the next frame is needed. */
  sleepFor(now: number): number
}

/** What is due this soon is served by the next animation frame. */
const FRAME_WITHIN_MS = 40
const LONGEST_SLEEP_MS = 1000
/** The beat under reduced motion, and on a page without animation frames. */
const FIXED_TICK_MS = 250

export type Timer = ReturnType<typeof setTimeout> | undefined

const live = new Set<Pumped>()
let frameRequest: number | undefined
let timeout: Timer
let interval: Timer

export const clock = (): number => (typeof performance === 'undefined' ? Date.now() : performance.now())

export const hasFrames = (): boolean => typeof requestAnimationFrame === 'function'

export function asksForStillness(): boolean {
  try {
    return matchMedia('(prefers-reduced-motion: reduce)').matches
  } catch {
    return false
  }
}

/** The mascots that are neither suspended nor destroyed. */
export const liveCount = (): number => live.size

function pump() {
  const now = clock()
  let sleep = LONGEST_SLEEP_MS
  for (const mascot of live) {
    mascot.frame(now)
    sleep = Math.min(sleep, mascot.sleepFor(now))
  }
  if (live.size === 0) return stopPump()
  if (interval !== undefined) return
  stopPump()
  if (sleep <= FRAME_WITHIN_MS && hasFrames()) frameRequest = requestAnimationFrame(pump)
  else timeout = setTimeout(pump, sleep)
}

function startPump() {
  if ((frameRequest ?? timeout ?? interval) !== undefined) return
  if (hasFrames() && !asksForStillness()) frameRequest = requestAnimationFrame(pump)
  else interval = setInterval(pump, FIXED_TICK_MS)
}

function stopPump() {
  if (frameRequest !== undefined) cancelAnimationFrame(frameRequest)
  clearTimeout(timeout)
  clearInterval(interval)
  frameRequest = timeout = interval = undefined
}

/** Brings the next tick forward to the next animation frame. */
export function hurryPump(): void {
  if (interval !== undefined || frameRequest !== undefined || live.size === 0) return
  stopPump()
  if (hasFrames()) frameRequest = requestAnimationFrame(pump)
  else pump()
}

export function joinPump(mascot: Pumped): void {
  live.add(mascot)
  startPump()
}

export function leavePump(mascot: Pumped): void {
  live.delete(mascot)
  if (live.size === 0) stopPump()
}

let pointer: Point | null = null
let followers = 0

/** Where the pointer was last seen; `null` until it has moved. */
export const lastPointer = (): Point | null => pointer

function onPointer(event: PointerEvent) {
  pointer = { x: event.clientX, y: event.clientY }
  hurryPump()
}

/** All followers share one listener. */
export function watchPointer(): () => void {
  if (typeof document === 'undefined') return () => {}
  if (followers++ === 0) document.addEventListener('pointermove', onPointer, { passive: true, capture: true })
  return () => {
    if (--followers === 0) document.removeEventListener('pointermove', onPointer, { capture: true })
  }
}
