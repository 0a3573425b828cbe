import { createContext, type ReactNode, use, useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { Tone } from '../colour'
import { useInsets } from '../frame/insets'
import { Toast } from './Toast'

interface Notice {
  id: number
  message: string
  tone: Tone
  icon?: string
}

export interface Toaster {
  /** Replaces the toast that shows, and starts its time again. The tone is "pos" unless given. */
  show(message: string, tone?: Tone, icon?: string): void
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
    show: (message: string, tone: Tone = 'pos', icon?: string) =>
      setNotice((old) => ({ id: (old?.id ?? 0) + 1, message, tone, icon })),
    hide: () => setNotice(null),
  }))
  useEffect(() => {
    if (!notice) return
    const timer = setTimeout(() => setNotice(null), showMs)
    return () => clearTimeout(timer)
  }, [notice, showMs])
  return { ...controls, notice, dismissible }
}

const ScreenToast = createContext<Toaster | undefined>(undefined)
const CountLayers = createContext<((change: (count: number) => number) => void) | null>(null)

interface ToastHostProps {
  toast: Toaster | undefined
  /** From the bottom edge of the parent. */
  bottom: number
  children: ReactNode
}

/** Floats a screen's toast over its body. While a sheet covers the body, the sheet's layer shows it instead. */
export function ToastHost({ toast, bottom, children }: ToastHostProps) {
  const [layers, countLayers] = useState(0)
  return (
    <ScreenToast value={toast}>
      <CountLayers value={countLayers}>{children}</CountLayers>
      {toast && layers === 0 && <FloatingToast toast={toast} edge={{ bottom }} />}
    </ScreenToast>
  )
}

export function ToastOverLayer() {
  const toast = use(ScreenToast)
  const countLayers = use(CountLayers)
  const { top } = useInsets()
  useEffect(() => {
    countLayers?.((count) => count + 1)
    return () => countLayers?.((count) => count - 1)
  }, [countLayers])
  return toast ? <FloatingToast toast={toast} edge={{ top: top + 16 }} /> : null
}

function FloatingToast({ toast, edge }: { toast: Toaster; edge: { top: number } | { bottom: number } }) {
  const { notice, dismissible, hide } = toast
  if (!notice) return null
  return (
    <View style={[styles.place, dismissible ? styles.touchable : styles.untouchable, edge]}>
      <Toast
        key={notice.id}
        message={notice.message}
        tone={notice.tone}
        lines={3}
        icon={notice.icon ?? (notice.tone === 'pos' ? 'check' : 'x')}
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
