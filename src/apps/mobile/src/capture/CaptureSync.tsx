import { router, usePathname } from 'expo-router'
import { useEffect } from 'react'
import { links } from '../controls/frame/links'
import { tickWhileActive } from '../platform/activity'
import { useCaptureOwner } from '../session/captureOwner'
import { useSessionStore } from '../session/sessionStore'
import { CapturePlus } from './CapturePlus'
import { flushCapture } from './captureQueue'
import { useSharedText } from './useSharedText'

const FLUSH_EVERY_MS = 30_000

/** A share also arrives as a link that opens the capture screen. Without this pause the screen would open twice. */
const LINK_HEAD_START_MS = 150

function keepFlushing(owner: string): () => void {
  // What could not be sent stays queued for the next time.
  const flush = () => void flushCapture(owner).catch(() => undefined)
  flush()
  return tickWhileActive(FLUSH_EVERY_MS, flush)
}

/** Takes shared text to the capture screen, keeps sending the queued links, and draws the capture button. */
export function CaptureSync() {
  const owner = useCaptureOwner()
  const status = useSessionStore((session) => session.status)
  const path = usePathname()
  const { text } = useSharedText(true)

  useEffect(() => {
    if (!text || status === 'loading' || path === '/capture' || path === '/sign-in') return
    const timer = setTimeout(() => router.push(links.capture({ incoming: 1 })), LINK_HEAD_START_MS)
    return () => clearTimeout(timer)
  }, [text, path, status])

  useEffect(() => (owner ? keepFlushing(owner) : undefined), [owner])

  return <CapturePlus />
}
