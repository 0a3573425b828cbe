/*
 * Turns the shared steps into CSS keyframes in React Native's own style sheet, so `Looping` can be
 * a plain view.
 */
import { StyleSheet, View, type ViewStyle } from 'react-native'
import { LOOP_MS, STEPS, type Transform } from './markTracks'

// The web build's first screen is drawn before the library arrives that moves the others.
const textOf = (transform: Transform) =>
  Object.entries(transform).map(([name, value]) => `${name}(${value}${name === 'translateY' ? 'px' : ''})`)

/**
 * CSS wants one string for each step: the hop at 0% becomes `translateY(0px) rotate(0deg)
 * scale(1)`, in the order of the list.
 */
const loopOf = (steps: Record<string, Transform[]>) =>
  ({
    animationKeyframes: Object.fromEntries(
      Object.entries(steps).map(([at, transforms]) => [
        at,
        { transform: transforms.flatMap(textOf).join(' ') },
      ]),
    ),
    animationDuration: `${LOOP_MS}ms`,
    animationTimingFunction: 'linear',
    animationIterationCount: 'infinite',
  }) as ViewStyle

export const LOOPS = StyleSheet.create({
  hop: loopOf(STEPS.hop),
  shadow: loopOf(STEPS.shadow),
  turn: loopOf(STEPS.turn),
})

export const Looping = View
