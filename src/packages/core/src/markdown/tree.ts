/**
 * Defines the tree of a parsed document, where `t` tells the members of each union apart. Quotes
 * and list items hold blocks again, and a table row is a list of cells, each a list of inline
 * nodes.
 */
export type MarkdownInline =
  | { t: 'text' | 'code'; v: string }
  | { t: 'strong' | 'em' | 'del'; kids: MarkdownInline[] }
  | { t: 'link'; href: string; kids: MarkdownInline[] }
  | { t: 'img'; src: string; alt: string }

export interface FrontMatterProp {
  key: string
  value: string
}

export interface MarkdownListItem {
  blocks: MarkdownBlock[]
  task?: true
  done?: boolean
}

export type MarkdownBlock =
  | { t: 'p'; kids: MarkdownInline[] }
  | { t: 'h'; level: number; kids: MarkdownInline[] }
  | { t: 'code'; lang?: string; v: string }
  | { t: 'quote'; blocks: MarkdownBlock[] }
  | { t: 'list'; ordered: boolean; items: MarkdownListItem[] }
  | { t: 'table'; head: MarkdownInline[][]; rows: MarkdownInline[][][] }
  | { t: 'props'; rows: FrontMatterProp[] }
  | { t: 'hr' }
