/*
 * Draws a sample project as a plane of draggable blocks, with buttons and a dock above it. Blocks
 * come from the graph query, and a separate map holds positions of those that were dragged; blocks
 * and edges both read it, so lines follow a moved block. Pan, pinch, zoom buttons and selection
 * all write the same shared transform. React state keeps only the selection, the positions and the
 * zoom label, so moving the plane does not render the screen again.
 */
import { router } from 'expo-router'
import { useRef, useState } from 'react'
import { StyleSheet, useWindowDimensions, View } from 'react-native'
import { Easing, withSpring, withTiming } from 'react-native-reanimated'
import { Path } from 'react-native-svg'
import { alpha } from '../../controls/colour'
import { useInsets } from '../../controls/frame/insets'
import { leaveScreen } from '../../controls/frame/leaveScreen'
import { useRouteParams } from '../../controls/frame/useRouteParams'
import { Icon } from '../../controls/Icon'
import { Press } from '../../controls/Press'
import { Txt } from '../../controls/Txt'
import { useGraph } from '../../data/portQueries'
import { useT } from '../../languages/useT'
import { useStill } from '../../theme/still'
import { type Theme, useTheme } from '../../theme/useTheme'
import { BackPill, FloatingButton, floating } from '../Floating'
import { clamp, Plane, PlanePicture, useTransform } from '../Plane'
import { DemoDock, useDockHeights } from './DemoDock'
import { DraggableBlock } from './DraggableBlock'
import {
  centredOn,
  demoBlock,
  firstSelection,
  PLANE,
  type Positions,
  PROJECT,
  RUN_BLOCK,
  shownBlocks,
  shownEdges,
} from './demoGraph'
import { useDemoRun } from './useDemoRun'

/**
 * Both limits hold for the pinch and for the buttons.
 */
const MIN_SCALE = 0.55
const MAX_SCALE = 1.6
const ZOOM_STEP = 0.12
const START = { tx: -10, ty: -30, scale: 0.96 }
const GLIDE = { damping: 20, stiffness: 140, mass: 1 }
/**
 * Spacing of the grid lines, in units of the plane.
 */
const CELL = 52

const percent = (scale: number) => Math.round(scale * 100)

/**
 * Keyed by the kind of an edge; the entry is spread onto its path, so each kind needs one here.
 */
const strokesOf = (theme: Theme) => ({
  'e-data': { stroke: theme.cyber, strokeDasharray: '4 4', opacity: 0.85 },
  'e-ctl': { stroke: theme.accent, opacity: 0.75 },
  'e-call': { stroke: alpha(theme.ink, 0.45) },
})

/** A sample project to play with, for who is not signed in. Nothing done here is saved. */
export function DemoCanvas() {
  const t = useT()
  const theme = useTheme()
  const still = useStill()
  const window = useWindowDimensions()
  const { top } = useInsets()
  const { above } = useDockHeights()
  const params = useRouteParams('block', 'run')
  const blocks = shownBlocks(useGraph(PROJECT).data)
  const { run, start, stop } = useDemoRun(params.run !== '', still)
  const [positions, setPositions] = useState<Positions>({})
  // The route is read for the first render only. Later changes of its parameters do not move the
  // selection.
  const [selected, setSelected] = useState(firstSelection(params))
  const first = demoBlock(selected)
  // With a block selected at the start, its centred offsets replace those of START, while the
  // scale stays. With none, START holds as it is. The shared values keep their first input, so
  // computing this again on later renders moves nothing.
  const transform = useTransform({ ...START, ...(first && centredOn(first, START.scale, window)) })
  const { tx, ty, scale } = transform
  const [zoomLabel, setZoomLabel] = useState(percent(START.scale))
  /** Where the scale is going: quick presses add up although it has not arrived. */
  const aim = useRef(START.scale)

  // Also runs when a pinch ends, so that the next button press counts from the pinched scale and
  // not from the last one a button chose. During the pinch the label keeps its old number.
  function syncZoom(to: number) {
    aim.current = to
    setZoomLabel(percent(to))
  }

  function zoom(step: number) {
    // Rounding to whole percents keeps float errors from piling up over many presses, and the
    // label exact: 0.96 + 0.12 becomes 1.08. From 1.56 the sum is 1.68, which is cut to 1.6.
    const to = clamp(percent(aim.current + ZOOM_STEP * step) / 100, MIN_SCALE, MAX_SCALE)
    scale.set(still ? to : withTiming(to, { duration: 180, easing: Easing.out(Easing.quad) }))
    syncZoom(to)
  }

  // Brings a block to the middle and selects it; an id that the demo does not know changes
  // nothing. Choosing the selected block again is useful, as it centres the view anew after a pan.
  function select(id: string) {
    const block = demoBlock(id)
    if (!block) return
    // A dragged position overrides the block's own. The aimed scale is used rather than the
    // present one, so that a glide begun during a zoom ends in the right place.
    const to = centredOn({ ...block, ...positions[id] }, aim.current, window)
    // Without motion, or when nothing was selected before, the plane is set in place at once
    // instead of gliding.
    const jumps = still || selected === null
    tx.set(jumps ? to.tx : withSpring(to.tx, GLIDE))
    ty.set(jumps ? to.ty : withSpring(to.ty, GLIDE))
    setSelected(id)
  }

  // Takes the place in the plane, not the distance moved, and builds on the newest map, so that
  // two moves before a render are both kept.
  const move = (id: string, x: number, y: number) => setPositions((now) => ({ ...now, [id]: { x, y } }))
  const addBlock = () => router.push('/create')
  // The running block may have been panned out of sight, so it is also selected and centred.
  function runAgain() {
    start()
    select(RUN_BLOCK)
  }

  const strokes = strokesOf(theme)
  return (
    <View style={{ flex: 1, backgroundColor: theme.canvas }}>
      <Plane
        size={PLANE}
        transform={transform}
        minScale={MIN_SCALE}
        maxScale={MAX_SCALE}
        onPinchEnd={syncZoom}
      >
        <CellGrid theme={theme} />
        <PlanePicture size={PLANE}>
          {shownEdges(blocks, positions).map(({ key, kind, path }) => (
            <Path key={key} d={path} strokeWidth={1.7} strokeLinecap="round" {...strokes[kind]} />
          ))}
        </PlanePicture>
        {blocks.map((block) => (
          <DraggableBlock
            key={block.id}
            node={block}
            pos={positions[block.id] ?? block}
            selected={block.id === selected}
            running={run.phase === 'running' && block.id === RUN_BLOCK}
            still={still}
            onMove={move}
            onTap={select}
          />
        ))}
      </Plane>

      <View style={[styles.top, { top: top + 6 }]}>
        <BackPill label={PROJECT} name={t('canvas.backA11y')} onPress={() => leaveScreen()}>
          <Icon name="branch" size={13} color={theme.ink3} />
          <Txt fixed font="mono" size={11.5} color="ink2">
            main
          </Txt>
        </BackPill>
        <FloatingButton
          name={t('canvas.findA11y')}
          onPress={() => select(selected ?? RUN_BLOCK)}
          style={styles.find}
        >
          <Icon name="grid" />
        </FloatingButton>
      </View>
      <View style={[styles.corner, { bottom: above }]}>
        <FloatingButton name={t('canvas.addA11y')} onPress={addBlock}>
          <Icon name="plus" size={18} color={theme.accentText} />
        </FloatingButton>
        <View style={[styles.zoom, floating(theme)]}>
          <ZoomStep sign="−" onPress={() => zoom(-1)} />
          <Txt fixed font="mono" size={11} color="ink2" align="center" style={styles.percent}>
            {`${zoomLabel}%`}
          </Txt>
          <ZoomStep sign="+" onPress={() => zoom(1)} />
        </View>
      </View>
      <DemoDock
        run={run}
        onAction={() => (run.phase === 'running' ? stop() : run.phase === 'done' ? runAgain() : addBlock())}
      />
    </View>
  )
}

/**
 * The hit slop widens the 34 by 38 button to a touch area of 44 by 48.
 */
const ZoomStep = ({ sign, onPress }: { sign: string; onPress(): void }) => (
  <Press shrinks hitSlop={5} onPress={onPress} style={styles.step}>
    <Txt fixed font="medium" size={18}>
      {sign}
    </Txt>
  </Press>
)

/**
 * Offsets of lines that cover a length, its start and far edge included: a length of 100 gives 0,
 * 52 and 104.
 */
const linesOver = (length: number) =>
  Array.from({ length: Math.ceil(length / CELL) + 1 }, (_, index) => index * CELL)

/**
 * Must stay the first child of the plane, so that its lines lie beneath edges and blocks. It takes
 * no touches.
 */
function CellGrid({ theme }: { theme: Theme }) {
  // Each fourth line is stronger: 0, 208, 416 and so on.
  const ink = (at: number) => (at % (4 * CELL) === 0 ? theme.cellLineStrong : theme.cellLine)
  return (
    <View style={styles.grid}>
      {linesOver(PLANE.w).map((left) => (
        <View key={left} style={[styles.upright, { left, backgroundColor: ink(left) }]} />
      ))}
      {linesOver(PLANE.h).map((top) => (
        <View key={top} style={[styles.level, { top, backgroundColor: ink(top) }]} />
      ))}
    </View>
  )
}

/**
 * The containers over the plane use box-none, so touches between their buttons still pan it. The
 * fixed width of the percentage keeps the zoom buttons in place when 96% becomes 108%.
 */
const styles = StyleSheet.create({
  top: {
    position: 'absolute',
    left: 12,
    right: 12,
    flexDirection: 'row',
    justifyContent: 'space-between',
    pointerEvents: 'box-none',
  },
  find: { borderRadius: 13 },
  corner: { position: 'absolute', right: 12, alignItems: 'flex-end', gap: 10, pointerEvents: 'box-none' },
  zoom: { borderRadius: 20, flexDirection: 'row', alignItems: 'center' },
  step: { width: 34, height: 38, alignItems: 'center', justifyContent: 'center' },
  percent: { width: 30 },
  grid: { position: 'absolute', inset: 0, pointerEvents: 'none' },
  upright: { position: 'absolute', top: 0, bottom: 0, width: StyleSheet.hairlineWidth },
  level: { position: 'absolute', left: 0, right: 0, height: StyleSheet.hairlineWidth },
})
