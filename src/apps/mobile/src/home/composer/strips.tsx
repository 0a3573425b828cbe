/*
 * Draws the two rows that can stand above the message bar: quick questions and the pictures
 * waiting to be sent. Both share a strip that scrolls sideways and hold no state; a tap goes
 * straight to the caller's handler.
 */
import type { ReactNode } from 'react'
import { Image, ScrollView, StyleSheet, View } from 'react-native'
import type { ChatImage } from '../../chat/attachments'
import { Icon } from '../../controls/Icon'
import { Press } from '../../controls/Press'
import { useT } from '../../languages/useT'
import { useTheme } from '../../theme/useTheme'
import { ActionChip } from '../ActionChip'

const QUICK = ['chat.qk1', 'chat.qk2', 'chat.qk3'] as const

/**
 * With `handled`, a tap on a chip or picture works while the keyboard is open, where the default
 * would spend that tap on closing the keyboard.
 */
const Strip = ({ children }: { children: ReactNode }) => (
  <ScrollView
    horizontal
    showsHorizontalScrollIndicator={false}
    keyboardShouldPersistTaps="handled"
    contentContainerStyle={styles.strip}
  >
    {children}
  </ScrollView>
)

/**
 * The translated label is also the question that is sent, so changing a label's wording changes
 * what is asked.
 */
export function QuickChips({ disabled, onQuick }: { disabled: boolean; onQuick: (text: string) => void }) {
  const t = useT()
  return (
    <Strip>
      {QUICK.map((key) => (
        <ActionChip key={key} label={t(key)} disabled={disabled} onPress={() => onQuick(t(key))} />
      ))}
    </Strip>
  )
}

/**
 * The whole picture is the button, and the small cross only marks it. Keys count from the end: of
 * two pictures the first has key 2 and the second key 1. When the first goes, the second keeps key
 * 1 and so does not take over the element that was just tapped.
 */
export function Thumbnails({
  pictures,
  onRemove,
}: {
  pictures: readonly ChatImage[]
  onRemove: (picture: ChatImage) => void
}) {
  const theme = useTheme()
  const t = useT()
  return (
    <Strip>
      {pictures.map((picture, at) => (
        <Press
          // biome-ignore lint/suspicious/noArrayIndexKey: from the end, so that a second tap does not count for the next picture
          key={pictures.length - at}
          aria-label={t('chat.removeImage')}
          onPress={() => onRemove(picture)}
        >
          <Image source={{ uri: picture.uri }} style={[styles.picture, { borderColor: theme.border }]} />
          <View style={[styles.mark, { backgroundColor: theme.ink }]}>
            <Icon name="x" size={10} strokeWidth={2.2} color={theme.bg} />
          </View>
        </Press>
      ))}
    </Strip>
  )
}

const styles = StyleSheet.create({
  strip: { gap: 8, paddingHorizontal: 4 },
  picture: { width: 62, height: 62, borderRadius: 14, borderWidth: 1 },
  mark: {
    position: 'absolute',
    top: 4,
    right: 4,
    width: 18,
    height: 18,
    borderRadius: 9,
    alignItems: 'center',
    justifyContent: 'center',
  },
})
