import { useEffect, useReducer, useState } from 'react'
import { inSlices, type Steps } from '../../platform/slices'
import { sectionReader } from './MarkdownText'
import type { Section } from './sections'

/** A row of a conversation, and the texts in it. */
export interface RowTexts {
  key: string
  texts: readonly string[]
}

const LONG_CHARS = 1500
/** So much is read before a conversation is drawn. More would keep the person waiting. */
const CHARS_AT_ONCE = 60_000

/** Cuts the long texts of a conversation into sections, to be drawn as a row each. */
export function longTexts() {
  const readers = new Map<string, (text: string) => Section[]>()
  const known = new Set<string>()
  const whole = new Set<string>()
  const seen = new Set<string>()
  let unread: RowTexts[] = []
  let isOpen = true

  function sectionsOf(key: string, at: number, text: string): Section[] {
    const name = `${key} ${at}`
    const read = readers.get(name) ?? sectionReader()
    readers.set(name, read)
    return read(text)
  }

  function* readSteps(rows: readonly RowTexts[]): Steps<void> {
    for (const { key, texts } of rows) {
      for (const [at, text] of texts.entries()) {
        if (!isOpen) return
        sectionsOf(key, at, text)
        yield
      }
    }
  }

  return {
    sectionsOf,

    /** Whether a row is drawn in one piece. False for a row that `admit` was not given. */
    isWhole: (key: string) => whole.has(key),

    /**
     * Takes in rows whose texts are there already, newest first: the short ones stay whole, and so do, until they
     * are read, the older long ones. The newest may be an answer that is still written.
     */
    admit(rows: readonly RowTexts[]): void {
      let chars = 0
      for (const [at, row] of rows.entries()) {
        if (known.has(row.key)) continue
        known.add(row.key)
        const long = row.texts.reduce((sum, { length }) => (length < LONG_CHARS ? sum : sum + length), 0)
        chars += long
        if (at === 0 || (long > 0 && chars <= CHARS_AT_ONCE)) continue
        whole.add(row.key)
        if (long > 0) unread.push(row)
      }
    },

    /** A row is on screen. If it is whole it stays so: cut there, it would jump under the reader's eyes. */
    show: (key: string) => void seen.add(key),

    /** Gives the function that ends the reading when the conversation is left. */
    open(): () => void {
      isOpen = true
      return () => {
        isOpen = false
      }
    },

    /** Reads the older long texts. Gives whether there were any, whose rows can now be drawn in sections. */
    async readRest(): Promise<boolean> {
      const rows = unread
      unread = []
      await inSlices(readSteps(rows))
      for (const { key } of rows) if (!seen.has(key)) whole.delete(key)
      return rows.length > 0
    },
  }
}

export type LongTexts = ReturnType<typeof longTexts>

export function useLongTexts(): LongTexts {
  const [texts] = useState(longTexts)
  const [, drawAgain] = useReducer((count: number) => count + 1, 0)
  useEffect(() => texts.open(), [texts])
  useEffect(() => {
    void texts.readRest().then((hadAny) => hadAny && drawAgain())
  })
  return texts
}
