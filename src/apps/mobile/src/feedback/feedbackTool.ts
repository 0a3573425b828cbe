import { create } from 'zustand'

interface FeedbackTool {
  open: boolean
  /** The open tool is folded into its pill. */
  minimized: boolean
  /** The route that the note is about. */
  path: string
  /** A note has just been sent. */
  sent: boolean
  show(path: string): void
  close(): void
}

// TODO: draw the tool above the screens, and keep its draft (text, kind, files) here.
export const useFeedbackTool = create<FeedbackTool>((set) => ({
  open: false,
  minimized: false,
  path: '/',
  sent: false,
  show: (path) => set({ open: true, minimized: false, path, sent: false }),
  close: () => set({ open: false, minimized: false }),
}))
