/*
 * Draws the inside of an open machine card: sessions for an online machine, a wake button for a
 * sleeping one that can be woken, and otherwise a line of text. Below that stands a row of buttons
 * that lead to other screens. The state comes in as a prop and decides both whether sessions are
 * asked for and which of these parts is drawn. The ask button turns the same data into a prompt
 * and takes it to the home screen.
 */
import type { NodeRecord } from '@corvane/core/machines/nodes'
import { router } from 'expo-router'
import { StyleSheet, View } from 'react-native'
import { useMachineThreads } from '../agents/machineThreads'
import type { ThreadRow } from '../agents/threads'
import { Small } from '../controls/cards/Small'
import { alpha } from '../controls/colour'
import { links } from '../controls/frame/links'
import { handPrompt } from '../controls/frame/promptHandoff'
import { Press } from '../controls/Press'
import { Hint, Txt } from '../controls/Txt'
import { useWakeNode } from '../data/portQueries'
import { useLang } from '../languages/language'
import { useT } from '../languages/useT'
import { useTheme } from '../theme/useTheme'
import { threadHref, threadKey } from './machineLinks'
import { askBokoAbout, type MachineState } from './machineState'
import { useCopy } from './machinesCopy'

/**
 * Limits only the lines that are drawn; the prompt for the ask button is given all the loaded
 * rows.
 */
const THREADS_SHOWN = 4

interface MachineDetailProps {
  node: NodeRecord
  state: MachineState
  /** The short name. */
  name: string
  /**
   * The number of open asks for this machine. Zero hides the answer button, and the number also
   * goes into the prompt.
   */
  waiting: number
}

/** What an open machine card holds. */
export function MachineDetail({ node, state, name, waiting }: MachineDetailProps) {
  const lang = useLang()
  const say = useCopy()
  const t = useT()
  const wake = useWakeNode()
  const online = state === 'online'
  // A hook must run on each render, so a machine that is not online passes null in place of its id
  // and does not skip the call.
  const threads = useMachineThreads(online ? node.id : null)
  // Checked against online again, so that rows from an earlier answer are neither drawn nor put
  // into the prompt once the machine has gone.
  const rows = online ? threads.data?.rows : undefined

  // While sessions are still loading, rows is undefined and the prompt is built without them.
  const askBoko = () => {
    const prompt = askBokoAbout(name, state, lang === 'ru', { sessions: rows, waiting })
    // The prompt travels twice: handed over under "typed" and as q in the link. Both must be the
    // very same string, since the handoff is claimed by its text.
    handPrompt('typed', prompt)
    router.navigate(links.home({ q: prompt }))
  }

  // The order of the cases matters. Pending is tested first, because there is no data yet. A
  // problem of exactly null means that the list came and was empty; missing data gives undefined,
  // fails that test and ends at the unreachable text. For a sleeping machine, canWake must be true
  // itself, so an unknown value shows the away text.
  return (
    <>
      {online && rows?.length ? (
        <View style={styles.threads}>
          {rows.slice(0, THREADS_SHOWN).map((thread) => (
            <ThreadLine
              key={threadKey(thread)}
              thread={thread}
              onPress={() => router.push(threadHref(node.id, thread))}
            />
          ))}
        </View>
      ) : online ? (
        <Hint color="ink3">
          {threads.isPending
            ? say.loadingSessions
            : threads.data?.problem === 'too_old'
              ? t('thr.tooOld')
              : threads.data?.problem === null
                ? say.noSessions
                : threads.data?.problem === 'forbidden'
                  ? `${t('thr.forbidden')} ${threads.data.reason ?? ''}`.trim()
                  : t('thr.unreachable')}
        </Hint>
      ) : state === 'asleep' && node.canWake === true ? (
        <View style={styles.buttons}>
          <Small label={wake.isPending ? say.waking : say.wake} onPress={() => wake.mutate(node.id)} />
        </View>
      ) : (
        <Hint color="ink3">{say.away}</Hint>
      )}
      <View style={styles.buttons}>
        <Small label={say.open} onPress={() => router.push(links.machine({ node: node.id }))} />
        {online && <Small label={say.terminal} onPress={() => router.push('/runs')} />}
        {waiting > 0 && <Small label={say.answer(waiting)} onPress={() => router.push('/zavivedod')} />}
        <Small primary testID={`ask-boko-${node.id}`} label={say.ask} onPress={askBoko} />
      </View>
    </>
  )
}

/**
 * One session as a line to press; a session without a title shows its project.
 */
function ThreadLine({ thread, onPress }: { thread: ThreadRow; onPress: () => void }) {
  const theme = useTheme()
  // Busy wins over live in the colour of the dot, so a session that is both gets the accent.
  const { busy, live, title, project, agent } = thread
  return (
    <Press
      onPress={onPress}
      style={({ pressed, hovered }) => [
        styles.thread,
        (pressed || hovered) && { backgroundColor: alpha(theme.ink, pressed ? 0.08 : 0.04) },
      ]}
    >
      <View style={[styles.dot, { backgroundColor: busy ? theme.accent : live ? theme.pos : theme.ink3 }]} />
      <Txt fixed numberOfLines={1} size={13.5} color="ink1" style={styles.title}>
        {title || project}
      </Txt>
      <Txt fixed font="mono" size={11} color="ink3">
        {agent}
      </Txt>
    </Press>
  )
}

/**
 * The margin of -6 and the line's padding of 8 leave the dots 2 inside the edge of the card's
 * content, so a change to one should weigh the other.
 */
const styles = StyleSheet.create({
  // The fill of a pressed line reaches the edge of the card.
  threads: { marginHorizontal: -6, marginTop: -6 },
  thread: {
    minHeight: 40,
    paddingHorizontal: 8,
    borderRadius: 10,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
  },
  dot: { width: 7, height: 7, borderRadius: 3.5 },
  title: { flex: 1, minWidth: 0 },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
})
