import { growingParser } from '@corvane/core/markdown/growing'
import type { MarkdownBlock } from '@corvane/core/markdown/tree'
import { replaceEqualDeep } from '@tanstack/react-query'
import { memo, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { Theme } from '../../theme/useTheme'
import { Blocks } from './Blocks'

interface MarkdownTextProps {
  /** The Markdown. */
  h: string
  t: Theme
  color: string
  size: number
}

/** What has not changed since the last text stays the same object, down to a list's items, and is not drawn again. */
function steadyParser() {
  const parse = growingParser()
  let last: MarkdownBlock[] = []
  return (text: string) => {
    last = replaceEqualDeep(last, parse(text))
    return last
  }
}

/** Markdown as native text. No picture is loaded, and only web and mail links can be pressed. */
export const MarkdownText = memo(function MarkdownText({ h, t, color, size }: MarkdownTextProps) {
  const [parse] = useState(steadyParser)
  const blocks = parse(h)
  if (blocks.length === 0) return null
  const drawn = <Blocks blocks={blocks} theme={t} color={color} size={size} />
  return blocks.length === 1 && blocks[0]?.t === 'p' ? drawn : <View style={styles.column}>{drawn}</View>
})

const styles = StyleSheet.create({
  column: { alignSelf: 'stretch', flexShrink: 1, minWidth: 0, gap: 8 },
})
