/** A text of the interface in its languages; without a Russian text the English one serves for both. */
export interface StringEntry {
  readonly en: string
  readonly ru?: string
}

export type StringTable = Readonly<Record<string, StringEntry>>
