import { useIsFocused } from 'expo-router'
import { type RefObject, useEffect, useLayoutEffect, useRef } from 'react'
import type { View } from 'react-native'

const APP = 'Corvane'

/** What a press can reach. A text field is left out: it would bring up the keyboard. */
const CONTROL = ':is([tabindex="0"], a[href], button):not(:disabled)'

/** Elements that take no keys get the focus too, so that reading and the Tab key go on from there. */
function focusOn(element: HTMLElement): void {
  if (!element.matches(CONTROL)) {
    element.tabIndex = -1
    element.style.outline = 'none'
  }
  element.focus({ preventScroll: true })
}

/**
 * Names the page after the screen that comes into view, and moves the keyboard's focus into it: to where it was when the
 * screen was left, else to its heading.
 */
export function useScreenInView(ref: RefObject<View | null>, title: string | undefined): void {
  const isInView = useIsFocused()
  const left = useRef<Element | null>(null)

  useEffect(() => {
    if (isInView) document.title = title ? `${title} · ${APP}` : APP
  }, [isInView, title])

  useLayoutEffect(() => {
    const screen = ref.current as unknown as HTMLElement | null
    if (!isInView || !screen) return
    if (!screen.contains(document.activeElement)) {
      const before = left.current && screen.contains(left.current) ? left.current : null
      focusOn((before ?? screen.querySelector('h1, h2, [role="heading"]') ?? screen) as HTMLElement)
    }
    return () => {
      if (screen.contains(document.activeElement)) left.current = document.activeElement
    }
  }, [ref, isInView])
}

/** What can lie where a pressed control lay: the next request, or a question about the press. */
const CARD = '[role="group"], [role="alert"]'

/** Sheets that close give the focus back by themselves, a moment after they are gone. */
const OTHERS_FIRST_MS = 50

/** What a click, a key or the focus reached last, and the middle of it. */
let reached: { element: Element; x: number; y: number; byPointer: boolean } | null = null

function noteReached({ target, detail }: UIEvent): void {
  if (!(target instanceof Element)) return
  const element = target.closest(CONTROL) ?? target
  const { left, top, width, height } = element.getBoundingClientRect()
  // It counts the clicks of a mouse or a finger, and is 0 for keys and most screen readers.
  reached = { element, x: left + width / 2, y: top + height / 2, byPointer: detail > 0 }
}

const isLost = () => !document.activeElement || document.activeElement === document.body

/** By place, since a list keeps its rows in no order. */
function cardAt(x: number, y: number): HTMLElement | undefined {
  return [...document.querySelectorAll<HTMLElement>(CARD)].findLast((card) => {
    const { left, right, top, bottom } = card.getBoundingClientRect()
    return left <= x && x < right && top <= y && y < bottom
  })
}

/**
 * When the control that has the focus goes away, the Tab key goes on from there by itself, but a screen reader says
 * nothing. So the focus goes to the card that lies there now, and never to a control: a space that was to scroll the
 * page, or belongs to a text, would press it.
 */
function passFocusOn(): void {
  // A finger that scrolls the page by a control sends no "mousedown": it has not pressed it.
  for (const type of ['mousedown', 'click', 'keydown', 'focusin'] as const)
    document.addEventListener(type, noteReached, true)
  new MutationObserver(() => {
    if (!reached || !isLost()) return
    const { element, x, y, byPointer } = reached
    if (element.isConnected) {
      // It was disabled while it worked. After a click the next space is for the page: it would approve once more.
      if (!byPointer && element.matches(CONTROL)) focusOn(element as HTMLElement)
      return
    }
    reached = null
    setTimeout(() => {
      const card = isLost() && cardAt(x, y)
      if (card) focusOn(card)
    }, OTHERS_FIRST_MS)
  }).observe(document, { childList: true, subtree: true, attributeFilter: ['disabled'] })
}

passFocusOn()
