/*
 * Draws a card with two touch areas: the face with its label, which calls `onWear`, and a × in the
 * corner, which calls `onRemove`. The two are siblings, so a touch on the × does not also wear the
 * face. No state is kept here: `worn` picks the label, the colours and the mood, and the card
 * looks different only once the parent passes a new value.
 */
import { StyleSheet } from 'react-native'
import Animated, { LinearTransition } from 'react-native-reanimated'
import { alpha } from '../../controls/colour'
import { Press } from '../../controls/Press'
import { Txt } from '../../controls/Txt'
import { Enter } from '../../home/Enter'
import { useT } from '../../languages/useT'
import { Buddy } from '../../mascot/Buddy'
import type { SavedFace } from '../../mascot/savedFaces'
import { useStill } from '../../theme/still'
import { useTheme } from '../../theme/useTheme'

interface SavedProps {
  face: SavedFace
  worn: boolean
  /**
   * Staggers the entrance by 40 ms a place: the card at 0 comes at once, the one at 3 after 120
   * ms.
   */
  index: number
  onWear: () => void
  onRemove: () => void
}

/** The card of one saved face. */
export function Saved({ face, worn, index, onWear, onRemove }: SavedProps) {
  const t = useT()
  const theme = useTheme()
  // When true, cards jump to their new places without the spring, and the face does not blink.
  const still = useStill()
  // Also begins the spoken name of the card, where `face.open` follows it; by the label alone,
  // cards that are not worn would sound alike.
  const label = t(worn ? 'faces.wearing' : 'faces.wear')
  return (
    <Animated.View layout={still ? undefined : LinearTransition.springify()} style={styles.place}>
      <Enter still={still} delayMs={index * 40} stiffness={180}>
        <Press
          aria-label={`${label} ${face.open}`}
          onPress={onWear}
          style={[
            styles.card,
            worn
              ? { backgroundColor: alpha(theme.accent, 0.12), borderColor: theme.accent }
              : { backgroundColor: theme.surface, borderColor: theme.border },
          ]}
        >
          <Buddy
            state="idle"
            look={face}
            mood={worn ? 'win' : 'calm'}
            size={56}
            halo={false}
            blink={!still}
            motion="quiet"
          />
          <Txt font="semibold" size={12.5} color={worn ? 'accentText' : 'ink2'}>
            {label}
          </Txt>
        </Press>
        <Press aria-label={t('faces.remove')} hitSlop={8} onPress={onRemove} style={styles.remove}>
          <Txt aria-hidden fixed size={17} line={20} color="ink3">
            ×
          </Txt>
        </Press>
      </Enter>
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  place: { flexBasis: '31%', flexGrow: 1 },
  card: {
    alignItems: 'center',
    gap: 12,
    paddingTop: 24,
    paddingBottom: 12,
    borderWidth: 1,
    borderRadius: 16,
  },
  remove: {
    position: 'absolute',
    top: 2,
    right: 2,
    width: 24,
    height: 24,
    alignItems: 'center',
    justifyContent: 'center',
  },
})
