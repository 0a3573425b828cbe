/*
 * Checks for a newer release when the gate is mounted, and lays a banner over the screens if there
 * is one. The gate holds the offer as its only state: null draws nothing, and "Later" sets it back
 * to null. The banner opens the address of the offer outside the app and keeps its own note of
 * whether that failed.
 */
import { useEffect, useState } from 'react'
import { Dimensions, Platform, StyleSheet, View } from 'react-native'
import { useInsets } from '../../controls/frame/insets'
import { TABLET_SHORT_SIDE } from '../../controls/frame/layoutPref'
import { Appear } from '../../controls/motion/Appear'
import { Press } from '../../controls/Press'
import { Txt } from '../../controls/Txt'
import { releaseChannel } from '../../feedback/buildInfo'
import { defineCopy } from '../../languages/defineCopy'
import { openOutside } from '../../platform/links'
import { settings } from '../../platform/settings'
import { flatten } from '../../theme/flatten'
import { useTheme } from '../../theme/useTheme'
import { checkForUpdate, type UpdateOffer, type UpdateQuery } from './updates'

const useCopy = defineCopy({
  en: {
    available: 'Update available',
    failed: 'Could not open. Address: ',
    update: 'Update',
    later: 'Later',
  },
  ru: {
    available: 'Есть обновление',
    failed: 'Не удалось открыть. Адрес: ',
    update: 'Обновить',
    later: 'Позже',
  },
})

/**
 * Describes the installation at the moment of the call. The shorter side decides what counts as a
 * tablet, so turning the device changes nothing: 800 × 1280 and 1280 × 800 both compare 800.
 */
function thisInstall(): UpdateQuery {
  const { width, height } = Dimensions.get('window')
  // A code that is not a positive whole number becomes 0, for which checkForUpdate answers null
  // without a request.
  const code = settings.androidVersionCode
  return {
    platform: Platform.OS,
    build: Number.isSafeInteger(code) && code > 0 ? code : 0,
    tablet: Math.min(width, height) >= TABLET_SHORT_SIDE,
  }
}

/** Asks once a start for a newer release, and offers it above the screens. */
export function UpdateGate() {
  const [offer, setOffer] = useState<UpdateOffer | null>(null)
  useEffect(() => {
    // No catch is needed, since checkForUpdate turns a failed request into null.
    if (releaseChannel() === 'prod') void checkForUpdate(thisInstall()).then(setOffer)
  }, [])
  // The effect does not run again after "Later", so the banner stays away until the gate is
  // mounted anew.
  return offer && <UpdateBanner offer={offer} onLater={() => setOffer(null)} />
}

function UpdateBanner({ offer, onLater }: { offer: UpdateOffer; onLater: () => void }) {
  const copy = useCopy()
  const theme = useTheme()
  const { top } = useInsets()
  const [failed, setFailed] = useState(false)

  // Opening the address does not close the banner; that is left to "Later". After a failure the
  // address is shown as selectable text, so it can still be copied by hand.
  function update(): void {
    // Clears the note of an earlier failure before the next try.
    setFailed(false)
    openOutside(offer.url).catch(() => setFailed(true))
  }

  return (
    <View style={[styles.layer, { top: top + 8 }]}>
      <Appear style={styles.column}>
        <View
          role="alert"
          aria-live="assertive"
          collapsable={false}
          style={[
            styles.card,
            { backgroundColor: flatten(theme.surfaceStrong, theme.bg), borderColor: theme.accent },
          ]}
        >
          <View style={styles.words}>
            <Txt font="semibold" size={13.5}>{`${copy.available} · ${offer.version} (${offer.build})`}</Txt>
            {offer.notes ? (
              <Txt numberOfLines={2} size={12} color="ink2">
                {offer.notes}
              </Txt>
            ) : null}
            {failed && (
              <Txt selectable size={12} color="neg">
                {copy.failed + offer.url}
              </Txt>
            )}
          </View>
          <Press
            shrinks
            hitSlop={4}
            onPress={update}
            style={[styles.button, { backgroundColor: theme.accent }]}
          >
            <Txt fixed font="semibold" size={13} color="accentInk">
              {copy.update}
            </Txt>
          </Press>
          <Press aria-label={copy.later} hitSlop={4} onPress={onLater} style={[styles.button, styles.later]}>
            <Txt fixed font="medium" size={13} color="ink3">
              {copy.later}
            </Txt>
          </Press>
        </View>
      </Appear>
    </View>
  )
}

/**
 * The layer lets touches through where it has no child: in a window wider than the 560 column, the
 * strips beside the card still reach the screen beneath.
 */
const styles = StyleSheet.create({
  layer: {
    position: 'absolute',
    left: 12,
    right: 12,
    zIndex: 90,
    alignItems: 'center',
    pointerEvents: 'box-none',
  },
  column: { width: '100%', maxWidth: 560 },
  card: {
    padding: 12,
    paddingRight: 6,
    borderWidth: 1,
    borderRadius: 16,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    boxShadow: '0px 8px 24px -8px rgba(0, 0, 0, 0.45)',
  },
  words: { flex: 1, gap: 2, marginRight: 4 },
  button: { height: 36, paddingHorizontal: 12, borderRadius: 11, justifyContent: 'center' },
  later: { paddingHorizontal: 8 },
})
