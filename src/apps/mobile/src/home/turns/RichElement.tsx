// biome-ignore-all lint/suspicious/noArrayIndexKey: these lists never change, and their ids come from outside
import { router } from 'expo-router'
import { memo } from 'react'
import { StyleSheet } from 'react-native'
import { useChatStore } from '../../chat/chatStore'
import type { TurnElement } from '../../chat/chatTurns'
import { linkTo } from '../../controls/frame/links'
import { useRowState } from '../../controls/frame/scrolling/rowMemory'
import { SectionView } from '../../controls/markdown/Blocks'
import { MarkdownText } from '../../controls/markdown/MarkdownText'
import type { Section } from '../../controls/markdown/sections'
import { Press } from '../../controls/Press'
import type { QuickReply } from '../../data/port/chatEvents'
import { useT } from '../../languages/useT'
import { useTheme } from '../../theme/useTheme'
import { ActionChip, ChipLine } from '../ActionChip'
import { ArtifactCard, Aside, Box, RunCard } from './cards'
import { ERROR_TEXTS, ROUTE_TEXTS } from './codeTexts'
import { MiniCanvas } from './MiniCanvas'
import { WakeAction } from './WakeAction'

/**
 * Used for text elements and for TextSection, so an answer looks the same whichever of them draws
 * it.
 */
const TEXT_SIZE = 14

/**
 * Takes the name of a colour and looks it up at each render, so the text follows a change of
 * theme.
 */
export function RichText({ h, color, size }: { h: string; color: 'ink' | 'ink1' | 'ink2'; size: number }) {
  const theme = useTheme()
  return <MarkdownText h={h} t={theme} color={theme[color]} size={size} />
}

/**
 * Draws a section that is already parsed, where RichText is given the markdown source.
 */
export function TextSection({ section }: { section: Section }) {
  const theme = useTheme()
  return <SectionView section={section} theme={theme} color={theme.ink1} size={TEXT_SIZE} />
}

/**
 * The open state goes through the row's memory under the name "open" instead of plain component
 * state. The text is mounted only while open, so closed reasoning costs no markdown work.
 */
function Reasoning({ h }: { h: string }) {
  const t = useT()
  const [open, setOpen] = useRowState('open', false)
  return (
    <>
      <Press aria-expanded={open} hitSlop={8} onPress={() => setOpen(!open)} style={styles.toggle}>
        <Aside color="ink2">{`${open ? '⌄' : '›'} ${t('chat.reasoning')}`}</Aside>
      </Press>
      {open && <RichText h={h} size={12} color="ink2" />}
    </>
  )
}

/** While an answer is being written, none can be chosen. */
function Choices({
  items,
  onChoice,
}: {
  items: readonly QuickReply[]
  onChoice: (item: QuickReply) => void
}) {
  // Read here and not in RichElement, so that the start or end of an answer redraws the choices
  // and leaves the other pieces alone.
  const streaming = useChatStore((chat) => chat.streaming)
  return (
    <ChipLine>
      {items.map((item, at) => (
        <ActionChip key={at} label={item.label} disabled={streaming} onPress={() => onChoice(item)} />
      ))}
    </ChipLine>
  )
}

/**
 * RichElement is memoised, so both props should keep their identity between renders; a new
 * onChoice function each time would redraw every piece. Only the "chips" case uses onChoice.
 */
interface RichElementProps {
  el: TurnElement
  onChoice: (item: QuickReply) => void
}

/** One piece of an answer. */
export const RichElement = memo(function RichElement({ el, onChoice }: RichElementProps) {
  const t = useT()
  switch (el.k) {
    case 'thinking':
      return <Reasoning h={el.h} />
    case 'text':
      return <RichText h={el.h} size={TEXT_SIZE} color="ink1" />
    case 'canvas':
      return <MiniCanvas blocks={el.blocks} />
    case 'run':
      return <RunCard tasks={el.tasks} />
    case 'artifact':
      return <ArtifactCard artifact={el.artifact} />
    // The same line serves a running and a finished tool: the sign in front changes and the
    // finished one is dimmed.
    case 'tool':
      return (
        <Aside color="ink2" style={el.done && styles.done}>{`${el.done ? '·' : '◌'} ${el.summary}`}</Aside>
      )
    // The warning look follows el.ok, while the "ok" line depends on the list being empty; the two
    // are read separately.
    case 'gaps':
      return (
        <Box padded warns={!el.ok}>
          {el.gaps.length === 0 && <Aside color="pos">ok</Aside>}
          {el.gaps.map(({ reason }, at) => (
            <Aside key={at} color="warn">
              {reason}
            </Aside>
          ))}
        </Box>
      )
    case 'via':
      return <Aside>{`· via ${el.label}`}</Aside>
    // A message found in ROUTE_TEXTS is translated, and any other is shown as it came. With a wake
    // id, a button for that node follows.
    case 'route': {
      const key = ROUTE_TEXTS.get(el.message)
      return (
        <>
          <Aside>{`· ${key ? t(key) : el.message}`}</Aside>
          {el.wake ? <WakeAction nodeId={el.wake} /> : null}
        </>
      )
    }
    // Unlike a route, an unknown message is not shown to the user: it becomes the general
    // "chat.noAnswer" text.
    case 'error':
      return (
        <>
          <Box padded warns>
            <Aside size={12} line={18} color="warn">
              {t(ERROR_TEXTS.get(el.message) ?? 'chat.noAnswer')}
            </Aside>
          </Box>
          {el.wake ? <WakeAction nodeId={el.wake} /> : null}
        </>
      )
    // Sources are numbered from 1 in their order: a third one titled "Guide" with the label
    // "Intro" reads "[3] Guide · Intro", and without a label just "[3] Guide". Pressing it opens
    // the document at its ord.
    case 'sources':
      return (
        <ChipLine role="group" aria-label={t('chat.sources')}>
          {el.items.map(({ docId, ord, title, label }, at) => (
            <ActionChip
              key={at}
              lines={1}
              label={`[${at + 1}] ${title}${label ? ` · ${label}` : ''}`}
              onPress={() => router.push(linkTo('/knowledge', { doc: docId, ord }))}
            />
          ))}
        </ChipLine>
      )
    case 'chips':
      return <Choices items={el.items} onChoice={onChoice} />
    // A kind with no case here draws nothing, so a new kind of element stays invisible until it
    // gets one.
    default:
      return null
  }
})

/**
 * Keeps the toggle as wide as its text, so the rest of the line does not react to a press.
 */
const styles = StyleSheet.create({
  toggle: { alignSelf: 'flex-start' },
  done: { opacity: 0.7 },
})
