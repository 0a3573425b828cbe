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

/** The page that has just been opened is read from its top, as any other. */
let isFirst = true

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
    const isAtStart = isFirst
    isFirst = false
    if (!isAtStart && !screen.contains(document.activeElement)) {
      const before = left.current && screen.contains(left.current) ? left.current : null
      focusOn((before ?? screen.querySelector('h1, h2, [role="heading"]') ?? screen) as HTMLElement)
    }
    return () => {
      if (screen.contains(document.activeElement)) left.current = document.activeElement
    }
  }, [ref, isInView])
}

/** Sheets that close give the focus back by themselves, a moment after they are gone. */
const OTHERS_FIRST_MS = 50

let focused: Element | null = null

const isLost = () => !document.activeElement || document.activeElement === document.body

/** What has come in the place of the control that was removed with `records`, or stands beside it. */
function replacementIn(records: readonly MutationRecord[]): HTMLElement | null {
  const removal = records.find(
    ({ target, removedNodes }) =>
      target.isConnected &&
      target !== document.body &&
      [...removedNodes].some((node) => node.contains(focused)),
  )
  if (!removal) return null
  const come = records
    .filter(({ target }) => target === removal.target)
    .flatMap(({ addedNodes }) => [...addedNodes])
  const beside = [...come, removal.nextSibling, removal.previousSibling, removal.target]
  return beside.find((node): node is HTMLElement => node instanceof HTMLElement && node.isConnected) ?? null
}

/** When the control that has the focus goes away, a browser forgets where the person was. */
function passFocusOn(): void {
  document.addEventListener('focusin', ({ target }) => {
    focused = target as Element
  })
  document.addEventListener('focusout', ({ target }) => {
    // A control loses the focus too when it is removed, or disabled while it works: only who has left it by themselves
    // is let go.
    queueMicrotask(() => {
      const left = target as Element
      if (isLost() && left.isConnected && !left.matches(':disabled')) focused = null
    })
  })
  new MutationObserver((records) => {
    if (!focused || !isLost()) return
    if (focused.isConnected) {
      if (focused.matches(CONTROL)) focusOn(focused as HTMLElement)
      return
    }
    const replacement = replacementIn(records)
    focused = null
    if (!replacement) return
    setTimeout(() => {
      if (isLost()) focusOn(replacement.querySelector<HTMLElement>(CONTROL) ?? replacement)
    }, OTHERS_FIRST_MS)
  }).observe(document, { childList: true, subtree: true, attributeFilter: ['disabled'] })
}

passFocusOn()
