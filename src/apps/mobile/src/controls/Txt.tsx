import { createContext, type Ref, use } from 'react'
import { Platform, Text, type TextProps, type TextStyle } from 'react-native'
import type { Palette } from '../theme/palettes'
import { type Theme, useTheme } from '../theme/useTheme'

export type Font = keyof Theme['type']['weight'] | 'mono'

/** The name of a colour of the palette, or a colour that was made of one (`alpha`, `toneColor`). */
export type Ink = Exclude<keyof Palette, 'cat'> | (string & {})

export interface TxtProps extends TextProps {
  ref?: Ref<Text>
  /** "regular" unless given. */
  font?: Font
  /** 14 unless given. */
  size?: number
  /** "ink" unless given. */
  color?: Ink
  /** The height of a line. */
  line?: number
  align?: TextStyle['textAlign']
  /** Does not grow with the system's font setting: for a text whose size the control around it fixes. */
  fixed?: boolean
}

const LIVE: Partial<Record<string, TextProps['aria-live']>> = { alert: 'assertive', status: 'polite' }

const InsideText = createContext(false)

const colorOf = (theme: Theme, ink: Ink): string =>
  Object.hasOwn(theme, ink) ? theme[ink as Exclude<keyof Palette, 'cat'>] : ink

/** The one text of the app. Inside another one it inherits what it does not set. */
export function Txt({ font, size, color, line, align, fixed, style, children, ...rest }: TxtProps) {
  const theme = useTheme()
  const look: TextStyle = use(InsideText)
    ? {}
    : { fontFamily: theme.type.weight.regular, fontSize: theme.type.size.base, color: theme.ink }
  if (font) look.fontFamily = font === 'mono' ? theme.type.family.mono : theme.type.weight[font]
  if (size) look.fontSize = size
  if (color) look.color = colorOf(theme, color)
  if (line) look.lineHeight = line
  if (align) look.textAlign = align
  // Android announces nothing by a role, and its text, unlike its view, does not read `aria-live`.
  const live = Platform.OS === 'android' && (rest['aria-live'] ?? LIVE[rest.role ?? ''])
  return (
    <Text
      {...(fixed && { allowFontScaling: false })}
      {...(live && live !== 'off' && { accessibilityLiveRegion: live })}
      {...rest}
      style={[look, style]}
    >
      {typeof children === 'object' ? <InsideText value>{children}</InsideText> : children}
    </Text>
  )
}

/** A sentence that explains. */
export const Hint = (props: TxtProps) => <Txt size={13.5} line={20} color="ink2" {...props} />

/** Small print: a time, a count, a path. */
export const Caption = (props: TxtProps) => <Txt size={12} color="ink3" {...props} />

/** The title of a section or a card. */
export const Heading = (props: TxtProps) => <Txt role="heading" font="semibold" size={16} {...props} />
