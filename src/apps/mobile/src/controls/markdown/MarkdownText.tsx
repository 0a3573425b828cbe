import { growingParser } from '@corvane/core/markdown/growing'
import { replaceEqualDeep } from '@tanstack/react-query'
import { memo, useState } from 'react'
import { View } from 'react-native'
import type { Theme } from '../../theme/useTheme'
import { Blocks, SectionView } from './Blocks'
import { type Section, sectionsOf } from './sections'

interface MarkdownTextProps {
  /** The Markdown. */
  h: string
  t: Theme
  color: string
  size: number
}

/**
 * Reads a text that may grow. What has not changed since the last time stays the same object, down to a list's items,
 * and is not drawn again.
 */
export function sectionReader(): (text: string) => Section[] {
  const parse = growingParser()
  let names: symbol[] = []
  let known = ''
  let last: Section[] = []
  return (text) => {
    // A row that is used again gets another text.
    if (!text.startsWith(known)) names = []
    if (text !== known) last = replaceEqualDeep(last, sectionsOf(parse(text), names))
    known = text
    return last
  }
}

/** Markdown as native text. No picture is loaded, and only web and mail links can be pressed. */
export const MarkdownText = memo(function MarkdownText({ h, t, color, size }: MarkdownTextProps) {
  const [read] = useState(sectionReader)
  const sections = read(h)
  const [first] = sections
  const context = { theme: t, color, size }
  if (!first?.blocks.length) return null
  if (first.blocks.length === 1 && first.blocks[0]?.t === 'p' && sections.length === 1)
    return <Blocks blocks={first.blocks} {...context} />
  return (
    <View style={{ alignSelf: 'stretch', flexShrink: 1, minWidth: 0 }}>
      {sections.map((section, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a section has no identity but its place
        <View key={at} style={{ paddingBottom: section.gap }}>
          <SectionView section={section} {...context} />
        </View>
      ))}
    </View>
  )
})
