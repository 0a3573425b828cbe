/*
 * Lets the person put a face together from eyes, a mouth and an extra, see it on the mascot and
 * keep it. The choice is one `pick`, with the eyes and the mouth as positions in their lists; each
 * render composes it into the look that the preview draws and `keep` saves. Saved faces and the
 * worn one live in the `useFaces` store, which the pet tab reads too, so a change here shows there
 * as well.
 */
import { type ReactNode, useState } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { Button } from '../../controls/Button'
import { Chip } from '../../controls/Chip'
import { Screen } from '../../controls/frame/Screen'
import { Hint, Txt } from '../../controls/Txt'
import { useT } from '../../languages/useT'
import { Buddy } from '../../mascot/Buddy'
import { useFaces } from '../../mascot/facesStore'
import { useStill } from '../../theme/still'
import { haptic } from '../haptic'
import { composeFace, EXTRAS, EYES, type FacePick, MOUTHS, surprise } from './faceParts'
import { Saved } from './Saved'

/**
 * Has to match the side padding of the screen, which the strips of chips cancel with a negative
 * margin.
 */
const GUTTER = 16
/**
 * An extra added to `EXTRAS` needs its label here as well.
 */
const EXTRA_KEY = { none: 'faces.extra.none', arms: 'faces.extra.arms' } as const

/** The face studio: the person makes faces for the mascot, and chooses the one it wears at rest. */
export function FacesScreen() {
  const t = useT()
  const still = useStill()
  const { faces, wornId, save, wear, remove } = useFaces()
  const [pick, setPick] = useState<FacePick>({ eyes: 0, mouth: 0, extra: 'none' })
  // The low 16 bits of the clock, from 0 to 65535, read once when the screen mounts, so that
  // visits tend to start from different surprises.
  const [seed, setSeed] = useState(() => Date.now() & 0xffff)
  const look = composeFace(pick)
  // Two looks are the same face if their `open` text is equal. A match disables the save button,
  // so the same face is not kept twice from here.
  const saved = faces.some(({ open }) => open === look.open)

  // Merges one changed part into the pick: `{ mouth: 3 }` leaves the eyes and the extra as they
  // are.
  function choose(part: Partial<FacePick>): void {
    setPick({ ...pick, ...part })
    void haptic('purr')
  }

  // The new seed is computed twice because `setSeed` takes effect only with the next render.
  // Pressing at seed 41 draws with 42, the next press with 43.
  function pickAtRandom(): void {
    setSeed(seed + 1)
    setPick(surprise(seed + 1))
    void haptic('tap')
  }

  // Once the look is among the saved faces, the next render finds it there and the button turns to
  // its saved label.
  function keep(): void {
    save(look)
    void haptic('love')
  }

  // Choosing the face already worn passes null and takes it off, so at rest the mascot wears none.
  function toggleWorn(id: string): void {
    wear(id === wornId ? null : id)
    void haptic('tap')
  }

  // State and mood of the preview are fixed, so only the pick changes what is seen. The chips use
  // their glyphs as keys, the left one for eyes, so these must differ within a list; what a press
  // stores is the position.
  return (
    <Screen title={t('faces.title')} subtitle={t('faces.hint')} onBack={null}>
      <Screen.Scroll gap={14} top={36} bottom={120} indicator={false}>
        <View style={styles.preview}>
          <Buddy
            state="idle"
            look={look}
            mood="happy"
            size={132}
            halo
            blink={!still}
            motion={still ? 'still' : 'default'}
          />
          <Txt font="mono" size={15} line={22} color="ink2">
            {look.open}
          </Txt>
        </View>
        <Part title={t('faces.eyes')}>
          {EYES.map(([left, right], eyes) => (
            <Chip
              key={left}
              label={`${left} ${right}`}
              selected={pick.eyes === eyes}
              onPress={() => choose({ eyes })}
            />
          ))}
        </Part>
        <Part title={t('faces.mouth')}>
          {MOUTHS.map((glyph, mouth) => (
            <Chip
              key={glyph}
              label={glyph}
              selected={pick.mouth === mouth}
              onPress={() => choose({ mouth })}
              style={styles.mouth}
            />
          ))}
        </Part>
        <Part title={t('faces.extra')}>
          {EXTRAS.map((extra) => (
            <Chip
              key={extra}
              label={t(EXTRA_KEY[extra])}
              selected={pick.extra === extra}
              onPress={() => choose({ extra })}
            />
          ))}
        </Part>
        <View style={styles.buttons}>
          <Button
            variant="ghost"
            icon="spark"
            label={t('faces.surprise')}
            onPress={pickAtRandom}
            style={styles.button}
          />
          <Button
            variant="primary"
            icon="check"
            label={t(saved ? 'faces.saved' : 'faces.save')}
            disabled={saved}
            onPress={keep}
            style={styles.button}
          />
        </View>
        <Title>{t('faces.mine')}</Title>
        {faces.length === 0 ? (
          <Hint>{t('faces.empty')}</Hint>
        ) : (
          <View style={styles.grid}>
            {faces.map((face, index) => (
              <Saved
                key={face.id}
                face={face}
                worn={face.id === wornId}
                index={index}
                onWear={() => toggleWorn(face.id)}
                onRemove={() => remove(face.id)}
              />
            ))}
          </View>
        )}
      </Screen.Scroll>
    </Screen>
  )
}

/**
 * A heading for screen readers too, shared by the parts and the list of saved faces.
 */
const Title = ({ children }: { children: string }) => (
  <Txt role="heading" font="mono" size={10.5} color="ink3" style={styles.title}>
    {children}
  </Txt>
)

/**
 * The chips stay in one row that scrolls sideways, so a longer list of glyphs does not push the
 * buttons down.
 */
const Part = ({ title, children }: { title: string; children: ReactNode }) => (
  <View>
    <Title>{title}</Title>
    <ScrollView
      horizontal
      showsHorizontalScrollIndicator={false}
      style={styles.strip}
      contentContainerStyle={styles.chips}
    >
      {children}
    </ScrollView>
  </View>
)

/**
 * The padding of 16 inside the strip sets the first chip in line with its title again, while the
 * others scroll out to the screen's edge. Of the 8 above and below, the negative bottom margin
 * takes the lower one back out of the layout.
 */
const styles = StyleSheet.create({
  preview: { alignItems: 'center', gap: 18 },
  title: { letterSpacing: 0.7, textTransform: 'uppercase' },
  // The strip runs to the edges of the screen, and holds the chips' touch area above and below them.
  strip: { marginHorizontal: -GUTTER, marginBottom: -8 },
  chips: { gap: 8, paddingHorizontal: GUTTER, paddingVertical: 8 },
  mouth: { minWidth: 44 },
  buttons: { flexDirection: 'row', gap: 9, marginVertical: 4 },
  button: { flex: 1, paddingHorizontal: 10 },
  grid: { flexDirection: 'row', flexWrap: 'wrap', gap: 9 },
})
