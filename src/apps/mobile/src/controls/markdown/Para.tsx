/*
 * Turns a tree of inline Markdown nodes into nested text elements within one selectable run.
 * `Para` sets the size and line height, and `drawInline` calls itself for nodes with children, so
 * looks add up from the outside in. A press on a link goes through `open`, which ignores a
 * failure.
 */
import type { MarkdownInline } from '@corvane/core/markdown/tree'
import type { ReactNode } from 'react'
import { StyleSheet } from 'react-native'
import { openOutside } from '../../platform/links'
import { Txt, type TxtProps } from '../Txt'

/**
 * A link that does not match, such as "/docs" or "#top", is drawn as plain text without a press
 * handler.
 */
const OPENS_OUTSIDE = /^(?:https?|mailto):/i

// A phone without a browser or a mail app has nowhere to go.
const open = (href: string) => void openOutside(href).catch(() => {})

function drawInline(nodes: readonly MarkdownInline[], size: number): ReactNode[] {
  return nodes.map((node, at) => {
    const span = (look: TxtProps, content: ReactNode) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: a node has no identity but its place
      <Txt key={at} fixed {...look}>
        {content}
      </Txt>
    )
    if (node.t === 'img') return node.alt && `[${node.alt}]`
    // Plain text stays a bare string and so inherits the look of the element around it.
    if (!('kids' in node)) {
      return node.t === 'text' ? node.v : span({ font: 'mono', size: size - 2, color: 'cyber' }, node.v)
    }
    const kids = drawInline(node.kids, size)
    if (node.t !== 'link') return span(LOOKS[node.t], kids)
    if (!OPENS_OUTSIDE.test(node.href)) return span({}, kids)
    return span(
      { role: 'link', color: 'accentText', style: styles.link, onPress: () => open(node.href) },
      kids,
    )
  })
}

interface ParaProps extends TxtProps {
  kids: readonly MarkdownInline[]
  size: number
}

/** Inline nodes as one run of text. */
export function Para({ kids, size, ...look }: ParaProps) {
  // `look` comes last so that a caller can replace the line height, as headings do with 1.35.
  return (
    <Txt fixed selectable size={size} line={size * 1.5} {...look}>
      {drawInline(kids, size)}
    </Txt>
  )
}

const styles = StyleSheet.create({
  em: { fontStyle: 'italic' },
  del: { textDecorationLine: 'line-through' },
  link: { textDecorationLine: 'underline' },
})

/**
 * Keyed by the node's `t`. It reads `styles` while the module loads, so it must stand below it.
 */
const LOOKS = {
  strong: { font: 'semibold', color: 'accentText' },
  em: { style: styles.em },
  del: { style: styles.del },
} satisfies Record<string, TxtProps>
