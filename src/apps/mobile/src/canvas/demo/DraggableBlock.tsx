/*
 * Shows one demo block that can be dragged or tapped. The shared values x and y place it during a
 * drag, so it follows the finger without waiting for React. Each movement is also sent to the RN
 * thread through onMove, and the position that returns as pos is copied back only while the block
 * is not held. A third shared value, lift, runs from 0 at rest to 1 when held and drives scale,
 * shadow and stacking.
 */
import type { Point } from '@corvane/core/canvas/geometry'
import { useEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import { Gesture, GestureDetector } from 'react-native-gesture-handler'
import Animated, { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'
import { BlockCard } from '../../controls/cards/BlockCard'
import { Caption } from '../../controls/Txt'
import { useTheme } from '../../theme/useTheme'
import type { DemoBlock } from './demoGraph'

interface DraggableBlockProps {
  node: DemoBlock
  pos: Point
  selected: boolean
  running: boolean
  still: boolean
  onMove(id: string, x: number, y: number): void
  onTap(id: string): void
}

const ports = (names: string[] = []) => names.map((name) => ({ name }))

export function DraggableBlock({ node, pos, selected, running, still, onMove, onTap }: DraggableBlockProps) {
  const theme = useTheme()
  const { id } = node
  const x = useSharedValue(pos.x)
  const y = useSharedValue(pos.y)
  const startX = useSharedValue(0)
  const startY = useSharedValue(0)
  const lift = useSharedValue(0)
  const isHeld = useSharedValue(false)

  useEffect(() => {
    // During a drag the position comes back a frame late, and would pull the block behind the finger.
    if (isHeld.get()) return
    x.set(pos.x)
    y.set(pos.y)
  }, [pos.x, pos.y, x, y, isHeld])

  // Gesture callbacks run as worklets, so the handler from React has to be scheduled on the RN
  // thread and not called directly.
  const commit = () => {
    'worklet'
    scheduleOnRN(onMove, id, x.get(), y.get())
  }
  // It starts sooner than the pan of the plane, and so wins over it.
  const drag = Gesture.Pan()
    .minDistance(4)
    .onStart(() => {
      // Set before anything moves, so that the effect above leaves x and y alone from the first
      // update on.
      isHeld.set(true)
      startX.set(x.get())
      startY.set(y.get())
      lift.set(still ? 1 : withTiming(1, { duration: 120 }))
    })
    .onUpdate(({ translationX, translationY }) => {
      // The translation counts from the start of the gesture, not from the last update. From 60,
      // translations of 10 and then 15 give 70 and 75; adding to the current x would give 85.
      x.set(startX.get() + translationX)
      y.set(startY.get() + translationY)
      commit()
    })
    .onEnd(() => {
      isHeld.set(false)
      lift.set(still ? 0 : withTiming(0, { duration: 180 }))
      commit()
    })
  // A drag begins after 4 points and a tap allows 6. In the overlap the drag wins, because
  // Exclusive puts it first.
  const tap = Gesture.Tap()
    .maxDistance(6)
    .onEnd((_event, isTap) => {
      if (isTap) scheduleOnRN(onTap, id)
    })

  // The block stays on top until lift is back at 0, so it does not slip under a neighbour while it
  // settles. At full lift it is drawn at 1.03 of its size.
  const placed = useAnimatedStyle(() => ({
    zIndex: lift.get() > 0 || selected ? 20 : 1,
    transform: [{ translateX: x.get() }, { translateY: y.get() }, { scale: 1 + 0.03 * lift.get() }],
  }))
  const shadow = useAnimatedStyle(() => ({
    boxShadow: `0px 6px ${18 + 22 * lift.get()}px -6px rgba(0, 0, 0, ${0.4 + 0.3 * lift.get()})`,
  }))

  return (
    <GestureDetector gesture={Gesture.Exclusive(drag, tap)}>
      <Animated.View style={[styles.block, { width: node.width }, placed]}>
        <Animated.View style={[styles.ground, { backgroundColor: theme.canvas }, shadow]}>
          <BlockCard
            name={node.label}
            category={node.category}
            inputs={ports(node.inputs)}
            outputs={ports(node.outputs)}
            badge={node.badge}
            selected={selected || running}
            style={{ width: node.width }}
          />
        </Animated.View>
        {node.sub ? <SubLabel text={node.sub} /> : null}
      </Animated.View>
    </GestureDetector>
  )
}

const SubLabel = ({ text }: { text: string }) => (
  <View style={styles.sub}>
    <Caption numberOfLines={1} fixed font="mono" size={10}>
      {text}
    </Caption>
  </View>
)

const styles = StyleSheet.create({
  block: { position: 'absolute', left: 0, top: 0 },
  ground: { borderRadius: 13 },
  sub: { marginTop: 5, paddingHorizontal: 12 },
})
