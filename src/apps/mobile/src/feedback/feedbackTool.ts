import { create } from 'zustand'
import type { EvidenceFile } from './evidence'

interface FeedbackTool {
  open: boolean
  /** The open tool is folded into its pill. */
  minimized: boolean
  /** The route that the note is about. */
  path: string
  text: string
  kind: 'bug' | 'idea' | 'feedback' | 'other' | 'ticket'
  files: EvidenceFile[]
  /** A note has just been sent. */
  sent: boolean
  show(path: string): void
  close(): void
}

/** The floating feedback tool and its draft, which stays when the tool is closed and ends with the app. */
export const useFeedbackTool = create<FeedbackTool>((set) => ({
  open: false,
  minimized: false,
  path: '/',
  text: '',
  kind: 'bug',
  files: [],
  sent: false,
  show: (path) => set({ open: true, minimized: false, path, sent: false }),
  close: () => set({ open: false, minimized: false }),
}))
