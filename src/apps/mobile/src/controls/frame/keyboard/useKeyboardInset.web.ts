import { useSyncExternalStore } from 'react'
import { keyboardInsetFrom } from './keyboard'

function subscribe(listener: () => void): () => void {
  const viewport = window.visualViewport
  viewport?.addEventListener('resize', listener)
  viewport?.addEventListener('scroll', listener)
  window.addEventListener('resize', listener)
  return () => {
    viewport?.removeEventListener('resize', listener)
    viewport?.removeEventListener('scroll', listener)
    window.removeEventListener('resize', listener)
  }
}

function read(): number {
  const viewport = window.visualViewport
  // A keyboard takes height only. A zoomed page, or one with something beside it, shows less of its width too.
  if (!viewport || viewport.width < innerWidth - 1) return 0
  return keyboardInsetFrom({ innerHeight, height: viewport.height, offsetTop: viewport.offsetTop })
}

/** The height that an on-screen keyboard hides of the page, 0 while it is hidden. */
export const useKeyboardInset = (): number => useSyncExternalStore(subscribe, read)
