import { filled, maybe, number, oneOf, type Read, record, rows, text } from '@corvane/core/read'
import { useSyncExternalStore } from 'react'
import { create } from 'zustand'
import { typedPlace } from '../session/typed'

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

/** The floating feedback tool. */
export const useFeedbackTool = create<FeedbackTool>((set) => ({
  open: false,
  minimized: false,
  path: '/',
  sent: false,
  show: (path) => set({ open: true, minimized: false, path, sent: false }),
  close: () => set({ open: false, minimized: false }),
}))

const evidence = record({
  uri: filled,
  name: text,
  mime: text,
  size: number,
  /** The service's id of it, once it is uploaded. */
  uploadedId: maybe(filled),
})

/** A picture or a short video of what went wrong. */
export type EvidenceFile = Read<typeof evidence>

const noteDraft = record({
  kind: oneOf('bug', 'idea', 'feedback', 'other', 'ticket'),
  text,
  files: rows(evidence),
})

type NoteDraft = Read<typeof noteDraft>

/** The tool's note, which waits for its writer until it is sent, also while the tool is closed. */
export const toolNote = typedPlace<NoteDraft>(
  'feedback tool',
  { kind: 'bug', text: '', files: [] },
  noteDraft,
)

export const changeNote = (change: Partial<NoteDraft>): void => toolNote.set((old) => ({ ...old, ...change }))

export const useToolNote = (): NoteDraft => useSyncExternalStore(toolNote.subscribe, toolNote.get)
