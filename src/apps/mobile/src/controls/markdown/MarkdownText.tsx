import { growingParser } from '@corvane/core/markdown/growing'
import type { MarkdownBlock } from '@corvane/core/markdown/tree'
import { replaceEqualDeep } from '@tanstack/react-query'
import { type ComponentProps, memo, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { Theme } from '../../theme/useTheme'
import { Blocks } from './Blocks'

/** Blocks are drawn and laid out in sections of this many, so a new word costs no more in a long text. */
const SECTION_LENGTH = 16

interface MarkdownTextProps {
  /** The Markdown. */
  h: string
  t: Theme
  color: string
  size: number
}

/** What has not changed since the last text stays the same object, down to a list's items, and is not drawn again. */
function sectionParser() {
  const parse = growingParser()
  let last: MarkdownBlock[][] = []
  return (text: string) => {
    const blocks = parse(text)
    const sections: MarkdownBlock[][] = []
    for (let at = 0; at < blocks.length; at += SECTION_LENGTH)
      sections.push(blocks.slice(at, at + SECTION_LENGTH))
    last = replaceEqualDeep(last, sections)
    return last
  }
}

const Section = memo(function Section(props: ComponentProps<typeof Blocks>) {
  return (
    <View style={styles.section}>
      <Blocks {...props} />
    </View>
  )
})

/** Markdown as native text. No picture is loaded, and only web and mail links can be pressed. */
export const MarkdownText = memo(function MarkdownText({ h, t, color, size }: MarkdownTextProps) {
  const [parse] = useState(sectionParser)
  const sections = parse(h)
  const [first] = sections
  const context = { theme: t, color, size }
  if (!first) return null
  if (first.length === 1 && first[0]?.t === 'p') return <Blocks blocks={first} {...context} />
  return (
    <View style={[styles.column, styles.section]}>
      {sections.map((blocks, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a section has no identity but its place
        <Section key={at} blocks={blocks} {...context} />
      ))}
    </View>
  )
})

const styles = StyleSheet.create({
  column: { alignSelf: 'stretch', flexShrink: 1, minWidth: 0 },
  section: { gap: 8 },
})
