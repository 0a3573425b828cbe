import { create } from 'zustand'
import { useInsets } from './insets'
import { fabClearPad, type ScreenKind } from './tabBar'
import { useLayout } from './windowLayout'

interface BottomChrome {
  /** The height of the bar that lies along the app's bottom edge; 0 while there is none. */
  height: number
  report: (height: number) => void
}

export const useBottomChromeStore = create<BottomChrome>((set) => ({
  height: 0,
  report: (height) => set({ height: Math.max(Math.round(height), 0) }),
}))

/** Called by the bar with its measured height, and with 0 when it hides or goes away. */
export const reportBottomChrome = (height: number): void => useBottomChromeStore.getState().report(height)

export const useBottomChrome = (): number => useBottomChromeStore((chrome) => chrome.height)

/** The bottom padding of a modal's scrolling content, and the bottom margin of its frame. */
export function useModalBottomPad(pad: number): { content: number; frame: number } {
  return { content: pad + Math.max(useInsets().bottom, 0), frame: useBottomChrome() }
}

/** The bottom padding of a screen's content, at least `min`, that keeps it clear of the capture button. */
export function useFabClearPad(kind: ScreenKind = 'screen', min = 0): number {
  const { rail } = useLayout()
  return Math.max(min, fabClearPad(useInsets().bottom, kind, rail))
}
