/*
 * Draws the framed cards of an answer, one for a run and one for an artifact, and the small parts
 * they share. Both cards put a Head into a Box. An artifact that has text turns its head into a
 * button that unfolds the text, and keeps that choice in the row's memory.
 */
import type { ReactNode } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import type { ElementOf } from '../../chat/chatTurns'
import { alpha } from '../../controls/colour'
import { useRowState } from '../../controls/frame/scrolling/rowMemory'
import { Icon } from '../../controls/Icon'
import { Press } from '../../controls/Press'
import { Txt, type TxtProps } from '../../controls/Txt'
import type { Artifact } from '../../data/port/chatEvents'
import { useT } from '../../languages/useT'
import { flatten } from '../../theme/flatten'
import { useTheme } from '../../theme/useTheme'

/** The small print of an answer. */
export const Aside = (props: TxtProps) => <Txt font="mono" size={11} line={16} color="ink3" {...props} />

export function Box({
  warns = false,
  padded = false,
  children,
}: {
  warns?: boolean
  /**
   * Off for the cards below, because Head brings its own padding.
   */
  padded?: boolean
  children: ReactNode
}) {
  const theme = useTheme()
  const colours = {
    backgroundColor: flatten(theme.surface, theme.bg),
    borderColor: warns ? theme.warn : theme.border,
  }
  return <View style={[styles.box, padded && styles.padded, colours]}>{children}</View>
}

function Head({
  icon,
  title,
  detail,
  children,
}: {
  icon: string
  title: string
  detail: string
  /**
   * Stands at the right end, after the titles, which take up the free width.
   */
  children?: ReactNode
}) {
  const theme = useTheme()
  return (
    <View style={styles.head}>
      <View style={[styles.tile, { backgroundColor: alpha(theme.accent, 0.16) }]}>
        <Icon name={icon} size={15} color={theme.accentText} />
      </View>
      <View style={styles.titles}>
        <Txt numberOfLines={1} font="medium" size={13.5}>
          {title}
        </Txt>
        <Aside numberOfLines={1}>{detail}</Aside>
      </View>
      {children}
    </View>
  )
}

export function RunCard({ tasks }: Pick<ElementOf<'run'>, 'tasks'>) {
  const t = useT()
  // Counted over all tasks, not just the three that are named. Tasks a, b, c and d, with d an
  // effect, give 'a · b · c · 1 effect → gate'; without effects the last piece is left out.
  const effects = tasks.filter(({ side }) => side === 'effect').length
  const details = tasks.slice(0, 3).map(({ blockId }) => blockId)
  if (effects > 0) details.push(`${effects} effect → gate`)
  return (
    <Box>
      <Head icon="runs" title={`${tasks.length} ${t('chat.runTasks')}`} detail={details.join(' · ')} />
    </Box>
  )
}

export function ArtifactCard({ artifact: { title, media, size, text } }: { artifact: Artifact }) {
  const theme = useTheme()
  // Called before the early return below, as hooks must run in the same order on each draw.
  const [open, setOpen] = useRowState('open', false)
  // Compared with null so that an empty artifact still shows '0 B'. The chevron appears only when
  // there is text to unfold.
  const head = (
    <Head icon="form" title={title} detail={size == null ? media : `${media} · ${size} B`}>
      {text ? <Icon name="chevron" size={14} color={theme.ink3} style={open && styles.down} /> : null}
    </Head>
  )
  // Missing and empty text are treated alike: a plain card that cannot be pressed.
  if (!text) return <Box>{head}</Box>
  // The text scrolls within its own limited height; nestedScrollEnabled lets it do so on Android
  // inside a list that scrolls too.
  return (
    <Box>
      <Press aria-expanded={open} onPress={() => setOpen(!open)} style={styles.opener}>
        {head}
      </Press>
      {open && (
        <ScrollView
          nestedScrollEnabled
          style={[styles.body, { borderTopColor: theme.hairline }]}
          contentContainerStyle={styles.padded}
        >
          <Txt selectable font="mono" size={11.5} line={17} color="ink1">
            {text}
          </Txt>
        </ScrollView>
      )}
    </Box>
  )
}

/**
 * The box clips whatever reaches past its rounded corners, so the opener's outline is drawn 2
 * points inwards to stay visible.
 */
const styles = StyleSheet.create({
  box: { borderWidth: 1, borderRadius: 14, overflow: 'hidden' },
  padded: { paddingHorizontal: 12, paddingVertical: 9, gap: 3 },
  head: { padding: 10, flexDirection: 'row', alignItems: 'center', gap: 10 },
  opener: { outlineOffset: -2 },
  tile: { width: 32, height: 32, borderRadius: 16, alignItems: 'center', justifyContent: 'center' },
  titles: { flex: 1, minWidth: 0, gap: 1 },
  down: { transform: [{ rotate: '90deg' }] },
  body: { maxHeight: 260, borderTopWidth: StyleSheet.hairlineWidth },
})
