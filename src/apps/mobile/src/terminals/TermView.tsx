import { type Ref, useEffect, useImperativeHandle, useLayoutEffect, useRef, useState } from 'react'
import { ScrollView, StyleSheet, TextInput, View } from 'react-native'
import { Icon } from '../controls/Icon'
import { inputDefaults } from '../controls/inputs/inputDefaults'
import { Txt } from '../controls/Txt'
import { useT } from '../languages/useT'
import { useGoingBack } from '../session/typed'
import { unsent } from '../session/unsent'
import { useTheme } from '../theme/useTheme'
import { type OutputBlock, OutputBlocks } from './outputBlocks'
import type { OutputHandle } from './terminalSession'

// A terminal is dark whatever the theme.
const GROUND = '#0f1216'
const RAISED = '#191e25'
const BORDER = '#2a313b'
const OUTPUT = '#d6dae2'
const FAINT = '#8a94a3'

const LINE_HEIGHT = 15.95

export interface LineHandle {
  /** Adds a text to the line that the person is typing. */
  append(text: string): void
}

interface TermViewProps {
  /** Called with each line that the person submits, and a carriage return; gives whether it was taken. */
  onInput: (text: string) => boolean
  /** For a view that draws a grid of cells. This one draws text, and never calls it. */
  onResize?: (cols: number, rows: number) => void
  handleRef: (handle: OutputHandle | null) => void
  lineRef?: Ref<LineHandle>
  /** Tells this terminal from others: a line that was not sent is there again when the person returns to it. */
  name: string
  /** Under which the person finds the terminal later: a new one has an id only by then. Null without one. */
  laterName: string | null
}

/** A terminal as plain text, with a line to type. */
export function TermView({ onInput, handleRef, lineRef, name, laterName }: TermViewProps) {
  const t = useT()
  return (
    <View style={styles.view}>
      <View style={styles.hint}>
        <Icon name="code" size={13} color={FAINT} />
        <Txt fixed numberOfLines={1} size={11} color={FAINT} style={styles.hintText}>
          {t('term.nativeHint')}
        </Txt>
      </View>
      <Output handleRef={handleRef} />
      <InputLine onInput={onInput} lineRef={lineRef} name={name} laterName={laterName} />
    </View>
  )
}

/** Takes output as it comes, and draws it at most once a frame. */
function drawEachFrame(output: OutputBlocks, show: (blocks: readonly OutputBlock[]) => void) {
  let frame = 0
  const draw = () => {
    const { blocks, isWhole } = output.draw()
    show(blocks)
    frame = isWhole ? 0 : requestAnimationFrame(draw)
  }
  return {
    write(bytes: Uint8Array) {
      output.write(bytes)
      frame ||= requestAnimationFrame(draw)
    },
    stop: () => cancelAnimationFrame(frame),
  }
}

function Output({ handleRef }: Pick<TermViewProps, 'handleRef'>) {
  const scroll = useRef<ScrollView>(null)
  const [output] = useState(() => new OutputBlocks())
  const [blocks, setBlocks] = useState(() => output.draw().blocks)

  useEffect(() => {
    const drawing = drawEachFrame(output, setBlocks)
    handleRef(drawing)
    return () => {
      handleRef(null)
      drawing.stop()
    }
  }, [output, handleRef])

  const showEnd = () => scroll.current?.scrollToEnd({ animated: false })
  // A browser learns of its new height only after it was painted.
  useLayoutEffect(() => {
    if (blocks.length) scroll.current?.scrollToEnd({ animated: false })
  }, [blocks])

  return (
    <ScrollView
      ref={scroll}
      keyboardShouldPersistTaps="handled"
      onContentSizeChange={showEnd}
      onLayout={showEnd}
      style={styles.output}
      contentContainerStyle={styles.outputContent}
    >
      {blocks.map(({ id, text }) => (
        <Block key={id} text={text} />
      ))}
    </ScrollView>
  )
}

/** Some lines of the output; drawn anew only when its text has changed. */
function Block({ text }: { text: string }) {
  return (
    <Txt selectable font="mono" size={11} line={LINE_HEIGHT} color={OUTPUT} style={styles.block}>
      {text.endsWith('\n') ? text.slice(0, -1) : text}
    </Txt>
  )
}

/** By terminal. A line may be a password: it is never written down, so it ends with the app. */
const lines = unsent<Readonly<Record<string, string>>>({})

function InputLine({ onInput, lineRef, name, laterName }: Omit<TermViewProps, 'onResize' | 'handleRef'>) {
  const t = useT()
  const { type, accent } = useTheme()
  const line = lines.useValue()[name] ?? ''
  const change = (next: (typed: string) => string) =>
    lines.change((old) => ({ ...old, [name]: next(old[name] ?? '') }))
  const setLine = (text: string) => change(() => text)
  // The next new terminal begins under the same name, and without this one's line.
  useGoingBack(() =>
    lines.change((old) => ({ ...old, [name]: '', ...(laterName && { [laterName]: old[name] ?? '' }) })),
  )
  const [focused, setFocused] = useState(false)
  useImperativeHandle(lineRef, () => ({
    append: (text) => change((typed) => (typed ? `${typed} ${text}` : text)),
  }))
  const submit = () => {
    // What the terminal cannot take now stays to be sent when it is back.
    if (onInput(`${line}\r`)) setLine('')
  }
  return (
    <TextInput
      value={line}
      onChangeText={setLine}
      onSubmitEditing={submit}
      blurOnSubmit={false}
      onFocus={() => setFocused(true)}
      onBlur={() => setFocused(false)}
      placeholder={t('term.inputPh')}
      aria-label={t('term.inputPh')}
      placeholderTextColor={FAINT}
      {...inputDefaults(accent)}
      autoCapitalize="none"
      autoCorrect={false}
      autoComplete="off"
      spellCheck={false}
      returnKeyType="send"
      keyboardAppearance="dark"
      allowFontScaling={false}
      underlineColorAndroid="transparent"
      style={[styles.input, { fontFamily: type.family.mono }, focused && { borderColor: accent }]}
    />
  )
}

const styles = StyleSheet.create({
  view: { flex: 1, backgroundColor: GROUND },
  hint: {
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'center',
    maxWidth: '100%',
    gap: 6,
    marginTop: 10,
    marginBottom: 8,
    marginHorizontal: 12,
    paddingVertical: 5,
    paddingHorizontal: 11,
    borderRadius: 999,
    backgroundColor: RAISED,
  },
  hintText: { flexShrink: 1 },
  output: { flex: 1 },
  outputContent: { paddingHorizontal: 14, paddingBottom: 8 },
  block: {
    // An empty line at the end of a block keeps its height.
    minHeight: LINE_HEIGHT,
  },
  input: {
    height: 46,
    marginHorizontal: 10,
    marginTop: 4,
    marginBottom: 10,
    paddingHorizontal: 14,
    paddingVertical: 0,
    fontSize: 15,
    color: OUTPUT,
    backgroundColor: RAISED,
    borderWidth: 1,
    borderColor: BORDER,
    borderRadius: 14,
  },
})
