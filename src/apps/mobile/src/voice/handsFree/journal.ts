import { list, number, or, type Read, readJson, record, text } from '@corvane/core/read'
import { useEffect } from 'react'
import { create } from 'zustand'
import { documents } from '../../platform/storage/documents'
import { shownRecord } from '../../platform/storage/shownRecord'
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
const kept = shownRecord(file, (turns) => useShown.setState(turns, true))

const load = () => void kept.load().catch(() => undefined)
const change = (next: (turns: JournalTurn[]) => JournalTurn[]) => void kept.change(next).catch(load)

/** It also starts reading the file, whose turns follow in a moment. */
export function journalRead(): JournalTurn[] {
  load()
  return useShown.getState()
}

export const journalAppend = (turn: JournalTurn): void => change((turns) => appendTurn(turns, turn))

export const journalClear = (): void => change(() => [])

export function useJournal(): JournalTurn[] {
  useEffect(load, [])
  return useShown()
}
