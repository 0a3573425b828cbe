/*
 * Draws a layer over the whole browser window, as a child of the body, while its screen has the
 * focus. Open layers share one set; each opening or closing recomputes which is topmost and makes
 * the body's other children inert. Escape goes to that topmost layer alone.
 */
import { useIsFocused } from 'expo-router'
import { type CSSProperties, useEffect, useEffectEvent, useRef } from 'react'
import { createPortal } from 'react-dom'
import { LayerGuests } from './AboveLayers'
import type { LayerProps } from './Layer'

const WHOLE_WINDOW: CSSProperties = { position: 'fixed', inset: 0, display: 'flex', flexDirection: 'column' }

const open = new Set<Element>()

/**
 * Portals append to the body, so among open layers the last child is the one mounted last.
 */
const topmost = () => [...document.body.children].findLast((child) => open.has(child))

/** Takes all but the topmost layer out of the keyboard's and the screen reader's reach. */
function coverTheRest(): void {
  const top = topmost()
  // With no layer open `top` is undefined, and the attribute is taken off every child.
  for (const child of document.body.children) child.toggleAttribute('inert', !!top && child !== top)
}

export function Layer(props: LayerProps) {
  return useIsFocused() ? <OpenLayer {...props} /> : null
}

function OpenLayer({ onDismiss, children }: LayerProps) {
  const ref = useRef<HTMLDivElement>(null)
  // Calls the newest `onDismiss` without being a dependency, so a new callback does not register
  // the layer again.
  const dismiss = useEffectEvent(() => onDismiss?.())
  useEffect(() => {
    const layer = ref.current
    if (!layer) return
    const onKeyDown = (event: KeyboardEvent) => {
      // While text is being composed, Escape belongs to the input method.
      if (event.key !== 'Escape' || event.isComposing || event.defaultPrevented || topmost() !== layer) return
      // Marks the key as used: if this layer closes at once, the next one's listener must not
      // close on the same press.
      event.preventDefault()
      dismiss()
    }
    open.add(layer)
    coverTheRest()
    // A text field keeps its keys from rising to the document.
    document.addEventListener('keydown', onKeyDown, true)
    return () => {
      document.removeEventListener('keydown', onKeyDown, true)
      // Must come before `coverTheRest`, which would otherwise still count this layer as open.
      open.delete(layer)
      coverTheRest()
    }
  }, [])
  return createPortal(
    <div ref={ref} style={WHOLE_WINDOW}>
      {children}
      <LayerGuests />
    </div>,
    document.body,
  )
}
