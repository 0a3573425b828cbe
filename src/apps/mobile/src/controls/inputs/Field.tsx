import { type Ref, useState } from 'react'
import {
  type StyleProp,
  StyleSheet,
  TextInput,
  type TextInputProps,
  View,
  type ViewStyle,
} from 'react-native'
import { useTheme } from '../../theme/useTheme'
import { Txt } from '../Txt'
import { GROWING, submitsOnReturn } from './growingField'
import { inputDefaults } from './inputDefaults'

interface FieldProps
  extends Pick<
    TextInputProps,
    | 'secureTextEntry'
    | 'autoFocus'
    | 'editable'
    | 'keyboardType'
    | 'textContentType'
    | 'maxLength'
    | 'numberOfLines'
    | 'autoCapitalize'
    | 'autoCorrect'
    | 'selectTextOnFocus'
    | 'blurOnSubmit'
    | 'testID'
    | 'onFocus'
  > {
  value: string
  onChangeText: (text: string) => void
  placeholder?: string
  /** A caption above the frame. */
  label?: string
  /** What a screen reader calls a field without a caption; its placeholder unless given. */
  name?: string
  multiline?: boolean
  /** A field of several lines that begins as low as one of a single line, and grows with its text. */
  short?: boolean
  /** A short field whose return key submits and keeps the focus: one line of text that wraps. */
  wraps?: boolean
  /** For code, addresses and the like: of fixed width, and left alone by the keyboard's corrections. */
  code?: boolean
  /** The least height of a field of several lines; it grows with its text from there. */
  minHeight?: number
  /** Where it stops growing, and scrolls. */
  maxHeight?: number
  /** Called when the person submits from the keyboard. */
  onSubmit?: () => void
  inputRef?: Ref<TextInput>
  style?: StyleProp<ViewStyle>
}

/** What Android and browsers call the content types, so that they offer to fill them in. */
const FILLS: Partial<Record<string, TextInputProps['autoComplete']>> = {
  emailAddress: 'email',
  oneTimeCode: 'one-time-code',
  username: 'username',
  password: 'current-password',
  newPassword: 'new-password',
}

const AS_TYPED = { autoCapitalize: 'none', autoCorrect: false, spellCheck: false } as const

export function Field({
  value,
  onChangeText,
  placeholder,
  label,
  name,
  wraps = false,
  multiline = wraps,
  short = wraps,
  code = false,
  minHeight,
  maxHeight,
  onSubmit,
  onFocus,
  inputRef,
  style,
  ...input
}: FieldProps) {
  const theme = useTheme()
  const [focused, setFocused] = useState(false)
  return (
    <View style={style}>
      {label ? (
        <Txt fixed font="medium" size={12.5} color="ink2" style={styles.caption}>
          {label}
        </Txt>
      ) : null}
      <View
        style={[
          styles.frame,
          multiline && !short && styles.tall,
          {
            borderRadius: theme.radii[14],
            backgroundColor: theme.surface,
            borderColor: focused ? theme.accent : theme.border,
          },
        ]}
      >
        <TextInput
          {...(short && GROWING.props)}
          {...(wraps && submitsOnReturn(onSubmit))}
          {...(code && AS_TYPED)}
          {...input}
          ref={inputRef}
          value={value}
          onChangeText={onChangeText}
          placeholder={placeholder}
          multiline={multiline}
          onSubmitEditing={onSubmit && (() => onSubmit())}
          onFocus={(event) => {
            setFocused(true)
            onFocus?.(event)
          }}
          onBlur={() => setFocused(false)}
          autoComplete={FILLS[input.textContentType ?? '']}
          aria-label={label || name || placeholder || undefined}
          allowFontScaling={false}
          placeholderTextColor={theme.ink3}
          {...inputDefaults(theme.accent)}
          keyboardAppearance={theme.scheme}
          underlineColorAndroid="transparent"
          style={[
            styles.input,
            multiline && styles.area,
            short && [styles.short, GROWING.style],
            { color: theme.ink, fontFamily: theme.type.family.sans },
            code && [styles.code, { fontFamily: theme.type.family.mono }],
            minHeight !== undefined && [GROWING.style, { minHeight, maxHeight }],
          ]}
        />
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  caption: { marginBottom: 6, marginLeft: 2 },
  frame: { minHeight: 48, borderWidth: 1, flexDirection: 'row', alignItems: 'center' },
  tall: { minHeight: 96, alignItems: 'stretch' },
  // The input carries the frame's padding, so that a touch anywhere in the frame lands in it.
  input: {
    flex: 1,
    minWidth: 0,
    minHeight: 48,
    paddingHorizontal: 16,
    paddingVertical: 0,
    fontSize: 16,
    includeFontPadding: false,
  },
  code: { fontSize: 13, lineHeight: 19 },
  short: { maxHeight: 144, lineHeight: 24 },
  area: { paddingVertical: 12, textAlignVertical: 'top' },
})
