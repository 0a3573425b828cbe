import { list, number, or, type Read, readJson, record, text } from '@corvane/core/read'
import { useEffect } from 'react'
import { create } from 'zustand'
import { documents } from '../../platform/storage/documents'
import { storedRecord } from '../../platform/storage/storedRecord'
import { timings } from '../answers/voiceEvents'

// The answered turns of the hands-free conversation, newest first. It belongs to the phone, not to a person.

export const JOURNAL_MAX = 300

const measure = or(number, 0)
const journalTurn = record({
  /** When listening began. */
  at: number,
  heard: text,
  said: text,
  /** An `AnswerSource`. */
  source: text,
  language: or(text, null),
  ms: timings,
  intonation: record({
    durationMs: measure,
    meanLevel: measure,
    peakLevel: measure,
    wordsPerSecond: measure,
    pauseBeforeMs: measure,
  }),
})
export type JournalTurn = Read<typeof journalTurn>

export const isJournalTurn = (value: unknown): boolean => journalTurn(value) !== undefined

export const parseJournal = (json?: string | null): JournalTurn[] =>
  readJson(json ?? '', list(journalTurn)) ?? []

export const appendTurn = (turns: JournalTurn[], turn: JournalTurn, max = JOURNAL_MAX): JournalTurn[] =>
  [turn, ...turns].slice(0, max)

const file = storedRecord({
  store: documents,
  key: 'corvane.converse.journal.json',
  read: list(journalTurn),
  empty: [],
})

/** Changes at once, and also when the file cannot be written. */
const useShown = create<JournalTurn[]>(() => [])
let isAskedFor = false
let wasCleared = false

function load(): void {
  if (isAskedFor) return
  isAskedFor = true
  file.load().then(
    (older) => wasCleared || useShown.setState((newer) => [...newer, ...older].slice(0, JOURNAL_MAX), true),
    () => undefined,
  )
}

function change(next: (turns: JournalTurn[]) => JournalTurn[]): void {
  load()
  useShown.setState(next, true)
  file.update(next).catch(() => undefined)
}

/** The first call starts reading the file; its turns follow in a moment. */
export function journalRead(): JournalTurn[] {
  load()
  return useShown.getState()
}

export const journalAppend = (turn: JournalTurn): void => change((turns) => appendTurn(turns, turn))

export function journalClear(): void {
  wasCleared = true
  change(() => [])
}

export function useJournal(): JournalTurn[] {
  useEffect(load, [])
  return useShown()
}
