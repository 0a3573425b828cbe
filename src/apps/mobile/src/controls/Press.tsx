import { type ReactNode, type Ref, useId, useState } from 'react'
import {
  type GestureResponderEvent,
  type Insets,
  Platform,
  Pressable,
  type PressableProps,
  type Role,
  type StyleProp,
  StyleSheet,
  View,
  type ViewStyle,
} from 'react-native'
import { dropClickOfHold } from '../platform/heldClick'
import { ShrinkingPressable } from './motion/ShrinkingPressable'
import { isStrayTap } from './strayTap'

export interface PressState {
  pressed: boolean
  /** The pointer is over it; never so on a touch screen. */
  hovered: boolean
}

export interface PressProps
  extends Omit<PressableProps, 'style' | 'children' | 'disabled' | 'onPress' | 'onLongPress'> {
  ref?: Ref<View>
  /** Called without the touch, so that a function with an argument of its own can stand here. */
  onPress?: (() => void) | null
  onLongPress?: (() => void) | null
  children?: ReactNode
  style?: StyleProp<ViewStyle> | ((state: PressState) => StyleProp<ViewStyle>)
  disabled?: boolean
  /** At work: keeps its look and its focus, and takes no presses. */
  busy?: boolean
  /** For a control that is chosen or not; leave it out for one that only acts. */
  selected?: boolean
  /** What it shows beside its name, for a screen reader: "3 unread". It goes with an `aria-label`. */
  value?: string
  /** Gives way under the finger. */
  shrinks?: boolean
  /** Shared by controls that do the same on each screen: two quick taps at one spot then press two of them. */
  control?: string
}

const IS_WEB = Platform.OS === 'web'

/** The others, such as a checkbox, hear only Enter in React Native's web build. A link scrolls the page by space. */
const HEAR_SPACE = new Set<Role | undefined>(['button', 'link'])

// A browser has no touch slop of its own: a clear layer inside the control reaches beyond its edges.
function Reach({ slop }: { slop: Insets | number }) {
  const {
    top = 0,
    bottom = 0,
    left = 0,
    right = 0,
  } = typeof slop === 'number' ? { top: slop, bottom: slop, left: slop, right: slop } : slop
  return <View style={{ position: 'absolute', top: -top, bottom: -bottom, left: -left, right: -right }} />
}

/** The one pressable of the app: with a role, a state, a keyboard focus ring and a touch area. */
export function Press({
  children,
  style,
  disabled = false,
  busy = false,
  selected,
  value,
  shrinks = false,
  control,
  role = 'button',
  hitSlop,
  onPress,
  onLongPress,
  onPressIn,
  onPressOut,
  onHoverIn,
  onHoverOut,
  ...rest
}: PressProps) {
  const id = useId()
  const [pressed, setPressed] = useState(false)
  const [hovered, setHovered] = useState(false)
  const live = !disabled && !busy
  const follows = typeof style === 'function'
  const look = follows ? style({ pressed: live && pressed, hovered: live && hovered }) : style
  // A browser calls a chosen button "pressed"; "selected" belongs to tabs and options there.
  const choice =
    selected === undefined
      ? null
      : IS_WEB && role === 'button'
        ? { 'aria-pressed': selected }
        : { 'aria-selected': selected }

  // In a browser a button has no value of its own.
  const state =
    value && (IS_WEB ? { 'aria-label': `${rest['aria-label']}, ${value}` } : { 'aria-valuetext': value })

  const hold = () => {
    dropClickOfHold()
    onLongPress?.()
  }
  const pressBySpace = (event: KeyboardEvent) => {
    if (event.key !== ' ' || event.target !== event.currentTarget) return
    event.preventDefault()
    if (live && !event.repeat) onPress?.()
  }
  const Frame = shrinks ? ShrinkingPressable : Pressable
  return (
    <Frame
      {...rest}
      {...choice}
      {...state}
      {...(IS_WEB && !HEAR_SPACE.has(role) && { onKeyDown: pressBySpace })}
      role={role}
      aria-busy={busy || undefined}
      disabled={disabled}
      // Else Android dims each of its layers by itself, and what lies beneath a button's face shows through it.
      needsOffscreenAlphaCompositing={disabled}
      hitSlop={hitSlop}
      onPress={(event) => {
        if (!isStrayTap(event, control ?? id) && live) onPress?.()
      }}
      onLongPress={live && onLongPress ? hold : undefined}
      onPressIn={(event: GestureResponderEvent) => {
        if (!live) return
        if (follows) setPressed(true)
        onPressIn?.(event)
      }}
      onPressOut={(event: GestureResponderEvent) => {
        if (follows) setPressed(false)
        onPressOut?.(event)
      }}
      onHoverIn={(event) => {
        if (follows) setHovered(true)
        onHoverIn?.(event)
      }}
      onHoverOut={(event) => {
        if (follows) setHovered(false)
        onHoverOut?.(event)
      }}
      style={[IS_WEB && styles.web, look]}
    >
      {IS_WEB && hitSlop != null && <Reach slop={hitSlop} />}
      {children}
    </Frame>
  )
}

const styles = StyleSheet.create({
  web: {
    userSelect: 'none',
    transitionProperty: 'background-color, border-color, box-shadow, opacity',
    transitionDuration: '120ms',
  } as ViewStyle,
})
