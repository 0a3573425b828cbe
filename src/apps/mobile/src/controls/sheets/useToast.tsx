import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { Tone } from '../colour'
import { Toast } from './Toast'

interface Notice {
  id: number
  message: string
  tone: Tone
}

export interface Toaster {
  /** Replaces the toast that shows, and starts its time again. The tone is "pos" unless given. */
  show(message: string, tone?: Tone): void
  hide(): void
  readonly notice: Notice | null
  readonly dismissible: boolean
}

/**
 * The toasts of one screen, one at a time: `const toast = useToast()`, `<Screen toast={toast}>`,
 * `toast.show(t('…'), 'neg')`. They end with the screen, and take no touches unless they are `dismissible`.
 */
export function useToast({ showMs = 2600, dismissible = false } = {}): Toaster {
  const [notice, setNotice] = useState<Notice | null>(null)
  const [controls] = useState(() => ({
    show: (message: string, tone: Tone = 'pos') =>
      setNotice((old) => ({ id: (old?.id ?? 0) + 1, message, tone })),
    hide: () => setNotice(null),
  }))
  useEffect(() => {
    if (!notice) return
    const timer = setTimeout(() => setNotice(null), showMs)
    return () => clearTimeout(timer)
  }, [notice, showMs])
  return { ...controls, notice, dismissible }
}

/** Floats the toast above the bottom edge of its parent. */
export function ToastPlace({ toast, bottom }: { toast: Toaster; bottom: number }) {
  const { notice, dismissible, hide } = toast
  if (!notice) return null
  return (
    <View style={[styles.place, dismissible ? styles.touchable : styles.untouchable, { bottom }]}>
      <Toast
        key={notice.id}
        message={notice.message}
        tone={notice.tone}
        icon={notice.tone === 'pos' ? 'check' : 'x'}
        onDismiss={dismissible ? hide : undefined}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  place: { position: 'absolute', left: 12, right: 12 },
  touchable: { pointerEvents: 'box-none' },
  untouchable: { pointerEvents: 'none' },
})
