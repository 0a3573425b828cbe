import { useEffect, useState } from 'react'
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
/** What is read afterwards is shown in portions, since each moves the rows of the list. */
const CHARS_A_PORTION = 300_000

/** The room of a row that is not read yet. */
export const UNREAD_HEIGHT = 600

/** Cuts the long texts of a conversation into sections, to be drawn as a row each. */
export function longTexts() {
  const readers = new Map<string, (text: string) => Section[]>()
  const known = new Set<string>()
  const short = new Set<string>()
  const unread = new Map<string, RowTexts>()
  let isOpen = true
  let isReading = false

  function sectionsOf(key: string, at: number, text: string): Section[] {
    const name = `${key} ${at}`
    const read = readers.get(name) ?? sectionReader()
    readers.set(name, read)
    return read(text)
  }

  /** Gives the rows that were read. */
  function* readSteps(): Steps<string[]> {
    const read: string[] = []
    let chars = 0
    for (const { key, texts } of unread.values()) {
      for (const [at, text] of texts.entries()) {
        if (!isOpen) return read
        sectionsOf(key, at, text)
        chars += text.length
        yield
      }
      read.push(key)
      if (chars >= CHARS_A_PORTION) break
    }
    return read
  }

  return {
    sectionsOf,

    /** Whether a row is drawn in one piece. False for a row that `admit` was not given. */
    isShort: (key: string) => short.has(key),

    /** Whether a row keeps its place empty for now: drawn whole, it would hold up the person for long. */
    isUnread: (key: string) => unread.has(key),

    /**
     * Takes in rows whose texts are there already, newest first: the short ones stay whole, and the older long ones
     * wait to be read. The newest may be an answer that is still written.
     */
    admit(rows: readonly RowTexts[]): void {
      let chars = 0
      for (const [at, row] of rows.entries()) {
        if (known.has(row.key)) continue
        known.add(row.key)
        const long = row.texts.reduce((sum, { length }) => (length < LONG_CHARS ? sum : sum + length), 0)
        chars += long
        if (at === 0) continue
        if (long === 0) short.add(row.key)
        else if (chars > CHARS_AT_ONCE) unread.set(row.key, row)
      }
    },

    /** Gives the function that ends the reading when the conversation is left. */
    open(): () => void {
      isOpen = true
      return () => {
        isOpen = false
      }
    },

    /** Reads a portion of the older long texts. Gives whether there were any, which can now be drawn. */
    async readMore(): Promise<boolean> {
      if (isReading) return false
      isReading = true
      const read = await inSlices(readSteps())
      isReading = false
      for (const key of read) unread.delete(key)
      return read.length > 0
    },
  }
}

export type LongTexts = ReturnType<typeof longTexts>

/** Gives another object once more rows can be drawn. */
export function useLongTexts(): LongTexts {
  const [texts, setTexts] = useState(longTexts)
  useEffect(() => texts.open(), [texts])
  useEffect(() => {
    void texts.readMore().then((hadAny) => hadAny && setTexts({ ...texts }))
  })
  return texts
}
