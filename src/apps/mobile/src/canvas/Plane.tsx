import type { Size } from '@corvane/core/canvas/geometry'
import type { ReactNode } from 'react'
import { PixelRatio, Platform, StyleSheet, View, type ViewStyle } from 'react-native'
import { Gesture, GestureDetector } from 'react-native-gesture-handler'
import Animated, { type SharedValue, useAnimatedStyle, useSharedValue } from 'react-native-reanimated'
import Svg from 'react-native-svg'
import { scheduleOnRN } from 'react-native-worklets'

/** How a plane lies in the window: moved by points, then scaled about its top-left corner. */
export interface Transform<Value = number> {
  tx: Value
  ty: Value
  scale: Value
}

export function useTransform(start: Transform): Transform<SharedValue<number>> {
  return { tx: useSharedValue(start.tx), ty: useSharedValue(start.ty), scale: useSharedValue(start.scale) }
}

export function clamp(value: number, least: number, most: number): number {
  'worklet'
  return Math.min(most, Math.max(least, value))
}

interface PlaneProps {
  size: Size
  transform: Transform<SharedValue<number>>
  minScale: number
  maxScale: number
  /** Gets the time at which each pan ends. */
  pannedAt?: SharedValue<number>
  onPinchEnd?(scale: number): void
  children: ReactNode
}

/** Fills its parent with a plane to pan and pinch. The gestures change its transform and draw nothing anew. */
export function Plane({ size, transform, minScale, maxScale, pannedAt, onPinchEnd, children }: PlaneProps) {
  const { tx, ty, scale } = transform
  const startTx = useSharedValue(0)
  const startTy = useSharedValue(0)
  const startScale = useSharedValue(1)

  const pan = Gesture.Pan()
    .withTestId('plane-pan')
    .maxPointers(1)
    .onStart(() => {
      startTx.set(tx.get())
      startTy.set(ty.get())
    })
    .onUpdate(({ translationX, translationY }) => {
      tx.set(startTx.get() + translationX)
      ty.set(startTy.get() + translationY)
    })
    .onEnd(() => {
      pannedAt?.set(now())
    })
  const pinch = Gesture.Pinch()
    .withTestId('plane-pinch')
    .onStart(() => {
      startScale.set(scale.get())
    })
    .onUpdate((event) => {
      scale.set(clamp(startScale.get() * event.scale, minScale, maxScale))
    })
    .onEnd(() => {
      if (onPinchEnd) scheduleOnRN(onPinchEnd, scale.get())
    })
  const moved = useAnimatedStyle(() => ({
    transform: [{ translateX: tx.get() }, { translateY: ty.get() }, { scale: scale.get() }],
  }))

  return (
    <GestureDetector gesture={Gesture.Simultaneous(pan, pinch)}>
      <View collapsable={false} style={[styles.window, ON_PAGE?.window]}>
        <Animated.View
          testID="plane"
          style={[styles.corner, ON_PAGE?.plane, { width: size.w, height: size.h }, moved]}
        >
          {children}
        </Animated.View>
      </View>
    </GestureDetector>
  )
}

function now(): number {
  'worklet'
  return Date.now()
}

/** Android paints a vector picture into one bitmap of its size, and ends the app at one above 100 MB. */
const PICTURE_MAX_PX = 3072

/** A vector picture over a whole plane, in the plane's units. It takes no touches. */
export function PlanePicture({ size: { w, h }, children }: { size: Size; children: ReactNode }) {
  const stretch =
    Platform.OS === 'web' ? 1 : Math.max(1, (Math.max(w, h) * PixelRatio.get()) / PICTURE_MAX_PX)
  return (
    <View style={[styles.corner, styles.picture, { transform: [{ scale: stretch }] }]}>
      <Svg width={w / stretch} height={h / stretch} viewBox={`0 0 ${w} ${h}`} fill="none" aria-hidden>
        {children}
      </Svg>
    </View>
  )
}

// A browser moves the plane as one layer, and does not scroll the window to a card that takes the focus.
const ON_PAGE =
  Platform.OS === 'web'
    ? { plane: { willChange: 'transform' } as ViewStyle, window: { overflow: 'clip' } as object }
    : null

const styles = StyleSheet.create({
  window: { position: 'absolute', inset: 0, overflow: 'hidden' },
  corner: { position: 'absolute', left: 0, top: 0, transformOrigin: '0px 0px' },
  picture: { pointerEvents: 'none' },
})
