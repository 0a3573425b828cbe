/*
 * Offers the quick actions in a bottom sheet and sends the person on to the screen that carries
 * them out. The session decides what is on offer: signed out, there are notes kept on the device;
 * signed in, the link action and feedback join them. Each choice closes the sheet first and then
 * navigates or opens the feedback tool, so nothing is saved here.
 */
import { router } from 'expo-router'
import { StyleSheet, View } from 'react-native'
import { Button } from '../controls/Button'
import { links } from '../controls/frame/links'
import { Press, type PressState } from '../controls/Press'
import { pressFill } from '../controls/pressFill'
import { BottomSheet } from '../controls/sheets/BottomSheet'
import { Hint, Txt } from '../controls/Txt'
import { useFeedbackTool } from '../feedback/feedbackTool'
import { useT } from '../languages/useT'
import { useSession } from '../session/sessionStore'
import { useTheme } from '../theme/useTheme'

/**
 * Each word is at once the key of a tile, the end of its `capture.plus.` text key and the `mode`
 * of the note link, so a rename has to reach all three uses.
 */
const NOTE_ACTIONS = ['text', 'photo', 'document', 'audio', 'circle', 'video'] as const

/** The quick actions of the capture button, on the screen at `path`. */
export function CaptureSheet({ path, onClose }: { path: string; onClose: () => void }) {
  const t = useT()
  const theme = useTheme()
  const { isSignedIn } = useSession()
  // Six tiles signed out, seven signed in.
  const actions = isSignedIn ? ([...NOTE_ACTIONS, 'link'] as const) : NOTE_ACTIONS
  // A function of the press state: the feedback row passes it as its style directly, while the
  // grid tiles call it and add their width.
  const tile = (state: PressState) => [
    styles.tile,
    { borderRadius: theme.radii[14], borderColor: theme.border, backgroundColor: pressFill(theme, state) },
  ]
  return (
    <BottomSheet title={t('capture.plus.title')} closeLabel={t('capture.plus.closeA11y')} onClose={onClose}>
      <Hint>{t(isSignedIn ? 'capture.plus.cloud' : 'capture.plus.local')}</Hint>
      <View style={styles.grid}>
        {actions.map((action) => (
          <Press
            key={action}
            shrinks
            style={(state) => [tile(state), styles.half]}
            onPress={() => {
              // Closes before navigating. Signed out, the audio tile leads to
              // /note?local=1&mode=audio; signed in, `local` is null.
              onClose()
              router.push(
                action === 'link' ? '/capture' : links.note({ local: isSignedIn ? null : 1, mode: action }),
              )
            }}
          >
            <Txt font="semibold" size={15}>
              {t(`capture.plus.${action}`)}
            </Txt>
          </Press>
        ))}
      </View>
      {isSignedIn && (
        <Press
          aria-label={t('capture.plus.feedbackA11y')}
          style={tile}
          onPress={() => {
            // getState reaches the tool without subscribing the sheet to it. The path tells the
            // tool which screen the feedback is about.
            onClose()
            useFeedbackTool.getState().show(path)
          }}
        >
          <Txt font="semibold" size={15}>
            {t('capture.plus.feedback')}
          </Txt>
          <Hint size={12.5} line={18}>
            {t('capture.plus.feedbackHint')}
          </Hint>
        </Press>
      )}
      <Button variant="ghost" label={t('capture.plus.cancel')} onPress={onClose} style={styles.cancel} />
    </BottomSheet>
  )
}

/**
 * A basis of 45% lets two tiles share a row but not three, and growing fills what is left. With
 * seven tiles, the last one takes a row to itself.
 */
const styles = StyleSheet.create({
  grid: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
  tile: {
    minHeight: 56,
    paddingHorizontal: 16,
    paddingVertical: 12,
    borderWidth: 1,
    justifyContent: 'center',
    gap: 3,
  },
  half: { flexBasis: '45%', flexGrow: 1 },
  cancel: { alignSelf: 'stretch' },
})
