/*
 * Lays a bar over the canvas plane with the way back, the mapping progress, a choice of workspace
 * and a choice of lens. What is drawn depends on the data: progress needs a map, the lenses need a
 * map with nodes, and the workspaces need at least two entries. Both choices go through the same
 * Strip, which reports the pressed id upwards and waits for the new choice to come back as a prop.
 */
import type { ImportMap } from '@corvane/core/canvas/importMap'
import { LENSES } from '@corvane/core/canvas/lenses'
import type { WorkspaceEntry } from '@corvane/core/machines/workspaces'
import { type ReactNode, useRef } from 'react'
import { type LayoutRectangle, ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native'
import { workspaceLabel } from '../../agents/labels'
import { Chip } from '../../controls/Chip'
import { useInsets } from '../../controls/frame/insets'
import { Pill } from '../../controls/Pill'
import { useT } from '../../languages/useT'
import { useTheme } from '../../theme/useTheme'
import { BackPill, floating } from '../Floating'

/**
 * Serves both as the side padding of the rows and as the unit of the scroll sum in Strip, so a
 * change here moves both.
 */
const GUTTER = 12
/**
 * Built once when the module loads. Lenses with a truthy `costs` are left out, and the lens's name
 * is the label as it stands, without a translation.
 */
const OFFERED_LENSES = LENSES.filter(({ costs }) => !costs).map(({ id, name }) => ({ id, label: name }))

interface TopBarProps {
  /**
   * Spread whole into BackPill, so these names must match that component's props.
   */
  back: { label: string; name: string; onPress(): void }
  map: ImportMap | undefined
  workspaces: readonly WorkspaceEntry[]
  /**
   * While this is undefined no workspace chip is selected, and the strip does not scroll to one.
   */
  workspace: string | undefined
  lens: string
  /** How many cards of the level are not drawn. */
  hidden: number
  onWorkspace(id: string): void
  onLens(id: string): void
}

export function TopBar({ back, map, workspaces, workspace, lens, hidden, onWorkspace, onLens }: TopBarProps) {
  const t = useT()
  const pill = floating(useTheme())
  const { top, left, right } = useInsets()
  // box-none on the bar and its head lets touches between their children through to what lies
  // beneath; the progress pill takes no touches at all.
  return (
    <View style={[styles.bar, { top: top + 6, left, right }]}>
      <View style={styles.head}>
        <BackPill {...back} />
        {map && (
          <Pill
            label={`${map.progress.mapped}/${map.progress.total} ${t('cv.mapped')}`}
            style={[pill, styles.progress]}
          />
        )}
      </View>
      {workspaces.length > 1 && (
        <Strip
          choices={workspaces.map((one) => ({ id: one.id, label: workspaceLabel(one) }))}
          chosen={workspace}
          onChoose={onWorkspace}
        />
      )}
      {map?.nodes.length ? (
        <Strip choices={OFFERED_LENSES} chosen={lens} onChoose={onLens}>
          {hidden > 0 && <Pill label={`+${hidden} ${t('cv.more')}`} style={[pill, styles.more]} />}
        </Strip>
      ) : null}
    </View>
  )
}

interface StripProps {
  choices: readonly { id: string; label: string }[]
  chosen: string | undefined
  onChoose(id: string): void
  children?: ReactNode
}

/** A row of chips that opens with the chosen one in sight. */
function Strip({ choices, chosen, onChoose, children }: StripProps) {
  const theme = useTheme()
  const { width } = useWindowDimensions()
  const row = useRef<ScrollView>(null)
  // Puts the right edge of the chip three gutters short of the window's edge. In a window 390
  // wide, a chip at 500 with a width of 100 gives 500 + 100 + 36 - 390 = 246, so its edge lands at
  // 354. A chip that fits without scrolling gives a negative number, which becomes 0. It is called
  // from the chosen chip's layout event, because position and width are not known before that, and
  // it does not animate, so the row simply starts there.
  const reveal = (chip: LayoutRectangle) =>
    row.current?.scrollTo({ x: Math.max(chip.x + chip.width + 3 * GUTTER - width, 0), animated: false })
  return (
    <ScrollView
      ref={row}
      horizontal
      showsHorizontalScrollIndicator={false}
      style={styles.strip}
      contentContainerStyle={styles.chips}
    >
      {choices.map(({ id, label }) => (
        <View
          key={id}
          style={[styles.ground, { backgroundColor: theme.canvas }]}
          onLayout={({ nativeEvent }) => id === chosen && reveal(nativeEvent.layout)}
        >
          <Chip label={label} selected={id === chosen} onPress={() => onChoose(id)} />
        </View>
      ))}
      {children}
    </ScrollView>
  )
}

const styles = StyleSheet.create({
  bar: { position: 'absolute', pointerEvents: 'box-none' },
  head: {
    flexDirection: 'row',
    justifyContent: 'space-between',
    gap: 10,
    paddingHorizontal: GUTTER,
    paddingBottom: 4,
    pointerEvents: 'box-none',
  },
  progress: { height: 40, pointerEvents: 'none' },
  more: { height: 32 },
  // No wider than its chips: beside them the plane takes the touches.
  strip: { alignSelf: 'flex-start', maxWidth: '100%' },
  chips: { gap: 6, paddingHorizontal: GUTTER, paddingVertical: 4 },
  ground: { borderRadius: 16 },
})
