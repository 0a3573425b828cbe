/*
 * Draws the message bar with its notices, waiting pictures and the button that is "send" or "stop"
 * by turns. `HomeComposer` connects it to the draft in the chat store; `Composer` itself holds
 * only its notice and focus and gets its pictures from `useAttachments`. On sending, the pictures
 * are first checked against the chosen target. A refusal leaves text and pictures as they are;
 * otherwise the pictures are handed over and then cleared. Emptying the draft is left to whoever
 * owns it.
 */
import { router } from 'expo-router'
import { type ReactNode, useState } from 'react'
import { StyleSheet, TextInput, View } from 'react-native'
import { appendDictation, type ChatImage, imageRefusal } from '../../chat/attachments'
import { useChatStore } from '../../chat/chatStore'
import { getChatExecution } from '../../chatTarget/chatExecution'
import { alpha } from '../../controls/colour'
import { links } from '../../controls/frame/links'
import { Icon } from '../../controls/Icon'
import { GROWING } from '../../controls/inputs/growingField'
import { inputDefaults } from '../../controls/inputs/inputDefaults'
import { Press } from '../../controls/Press'
import { Txt } from '../../controls/Txt'
import { keyInBrowser, useInPlace } from '../../controls/useInPlace'
import { useT } from '../../languages/useT'
import { useTheme } from '../../theme/useTheme'
import { Dictate } from '../../voice/Dictate'
import { QuickChips, Thumbnails } from './strips'
import { useAttachments } from './useAttachments'

/**
 * The draft belongs to the caller, which is why `onSend` passes on only the pictures: the caller
 * already has the text.
 */
interface ComposerProps {
  draft: string
  onChange: (text: string) => void
  onQuick: (text: string) => void
  onSend: (pictures: ChatImage[]) => void
  onStop: () => void
  bottomPad: number
  showQuick?: boolean
  streaming?: boolean
  /** Shown while the composer has no message of its own. */
  notice?: string
}

export function Composer(props: ComposerProps) {
  const {
    draft,
    onChange,
    onQuick,
    onSend,
    onStop,
    bottomPad,
    showQuick = true,
    streaming = false,
    notice = '',
  } = props
  const theme = useTheme()
  const t = useT()
  // Takes precedence over `notice` from outside. An empty string means that there is none, and
  // then `notice` shows through.
  const [ownNotice, setOwnNotice] = useState('')
  const [focused, setFocused] = useState(false)
  const { pictures, attach, remove, clear } = useAttachments((problem) => setOwnNotice(t(problem)))
  // The second tap of a double tap on Send would stop the answer, and a late one on Stop send what is half written.
  const inPlace = useInPlace([streaming ? 'stop' : 'send'])
  // Stopping is possible whatever the draft holds. For sending, a draft of nothing but spaces does
  // not count, but one picture without text is enough.
  const canPress = streaming || draft.trim() !== '' || pictures.length > 0

  // The old notice goes first, because `attach` may report at once that the limit is reached, and
  // clearing afterwards would wipe that message.
  const pick = () => {
    setOwnNotice('')
    attach()
  }
  // Asks for the target at the moment of the press, so a target changed just before is the one
  // that counts.
  const submit = () => {
    const refusal = imageRefusal(getChatExecution().target, pictures.length)
    if (refusal)
      return setOwnNotice(
        t(refusal === 'images_not_on_phone' ? 'chat.imagesNotOnPhone' : 'chat.imagesNotOnMachine'),
      )
    setOwnNotice('')
    // Sending comes before clearing. `clear` puts another list in place and does not empty this
    // one, so the array handed over keeps its pictures.
    onSend(pictures)
    clear()
  }

  return (
    <View style={[styles.composer, { paddingBottom: bottomPad }]}>
      {showQuick && <QuickChips disabled={streaming} onQuick={onQuick} />}
      {pictures.length > 0 && <Thumbnails pictures={pictures} onRemove={remove} />}
      {ownNotice || notice ? (
        <Txt aria-live="polite" size={12.5} line={17} color="warn" style={styles.notice}>
          {ownNotice || notice}
        </Txt>
      ) : null}
      <View
        style={[
          styles.bar,
          { backgroundColor: theme.surfaceStrong, borderColor: focused ? theme.accent : theme.border },
        ]}
      >
        <BarButton label={t('chat.newNote')} onPress={() => router.push(links.note({ local: 1 }))}>
          <Txt fixed size={24} line={28} color="ink2">
            ＋
          </Txt>
        </BarButton>
        <BarButton label={t('chat.attach')} onPress={pick}>
          <Icon name="attach" size={18} color={theme.ink2} />
        </BarButton>
        <TextInput
          multiline
          {...GROWING.props}
          value={draft}
          onChangeText={onChange}
          onFocus={() => setFocused(true)}
          onBlur={() => setFocused(false)}
          placeholder={t('chat.ph')}
          aria-label={t('chat.ph')}
          submitBehavior="newline"
          allowFontScaling={false}
          keyboardAppearance={theme.scheme}
          placeholderTextColor={theme.ink3}
          {...inputDefaults(theme.accent)}
          underlineColorAndroid="transparent"
          style={[styles.field, GROWING.style, { color: theme.ink, fontFamily: theme.type.family.sans }]}
        />
        <View style={styles.actions}>
          <Dictate
            compact
            onText={(text) => onChange(appendDictation(draft, text))}
            onError={(text) => (text || ownNotice === t('listen.permission')) && setOwnNotice(text)}
          />
          <Press
            key={keyInBrowser(streaming ? 'stop' : 'send')}
            shrinks
            hitSlop={4}
            aria-label={t(streaming ? 'chat.stop' : 'chat.sendA11y')}
            disabled={!canPress}
            onPress={inPlace ? (streaming ? onStop : submit) : null}
            style={[
              styles.send,
              { backgroundColor: streaming ? theme.ink : theme.accent },
              !canPress && styles.dimmed,
            ]}
          >
            <Icon
              name={streaming ? 'x' : 'up'}
              size={16}
              strokeWidth={2}
              color={streaming ? theme.bg : theme.accentInk}
            />
          </Press>
        </View>
      </View>
    </View>
  )
}

/**
 * A round button of the bar without a fill at rest. A press shows at twice the strength of a hover
 * (0.12 against 0.06) and wins when both apply.
 */
function BarButton({
  label,
  onPress,
  children,
}: {
  label: string
  onPress: () => void
  children: ReactNode
}) {
  const { ink } = useTheme()
  return (
    <Press
      aria-label={label}
      onPress={onPress}
      style={({ pressed, hovered }) => [
        styles.button,
        (pressed || hovered) && { backgroundColor: alpha(ink, pressed ? 0.12 : 0.06) },
      ]}
    >
      {children}
    </Press>
  )
}

/**
 * Leaves out the three props that `HomeComposer` fills from the store, so a caller cannot pass a
 * second draft.
 */
interface HomeComposerProps extends Omit<ComposerProps, 'draft' | 'onChange' | 'onSend'> {
  onSendDraft: (text: string, pictures: ChatImage[]) => void
}

/** The composer of the open chat. It alone follows the draft, so typing draws nothing else. */
export function HomeComposer({ onSendDraft, ...composer }: HomeComposerProps) {
  // Subscribing here and not in the screen keeps a keystroke from redrawing the thread or the
  // timeline.
  const draft = useChatStore((chat) => chat.draft)
  const setDraft = useChatStore((chat) => chat.setDraft)
  return (
    <Composer
      {...composer}
      draft={draft}
      onChange={setDraft}
      onSend={(pictures) => onSendDraft(currentDraft(), pictures)}
    />
  )
}

/**
 * Reads the draft when "Send" is pressed and not when the composer was last drawn, so text that
 * came in between is sent too.
 */
const currentDraft = () => useChatStore.getState().draft

/**
 * The sizes depend on each other. One line of the field takes 22 + 2 × 11 = 44, the height of the
 * buttons beside it. With padding and border the bar is then 44 + 6 + 2 = 52 high, and its radius
 * of 26 makes the ends round. The send button is 36 wide, and its `hitSlop` of 4 on each side
 * brings the touch area to 44. As the field grows, `flex-end` keeps the buttons at its last line.
 */
const styles = StyleSheet.create({
  composer: { paddingHorizontal: 12, paddingTop: 6, gap: 8 },
  notice: { paddingHorizontal: 8 },
  bar: { flexDirection: 'row', alignItems: 'flex-end', padding: 3, borderWidth: 1, borderRadius: 26 },
  button: {
    width: 44,
    height: 44,
    marginRight: -4,
    borderRadius: 22,
    alignItems: 'center',
    justifyContent: 'center',
  },
  field: {
    flex: 1,
    minWidth: 0,
    minHeight: 44,
    maxHeight: 140,
    paddingLeft: 4,
    paddingRight: 2,
    paddingVertical: 11,
    fontSize: 16,
    lineHeight: 22,
    includeFontPadding: false,
  },
  actions: { height: 44, paddingRight: 4, flexDirection: 'row', alignItems: 'center', gap: 6 },
  send: { width: 36, height: 36, borderRadius: 18, alignItems: 'center', justifyContent: 'center' },
  dimmed: { opacity: 0.45 },
})
