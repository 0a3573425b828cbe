/*
 * Draws the people card: a line for each conversation that fits, then one line to /talk if some
 * were left out. The choice, the order and the counts are made beforehand in the card that is
 * passed in, so nothing is sorted or filtered here. Face draws the round picture from the
 * conversation's id and title, and `now` serves only the time stamp.
 */
import { StyleSheet, View } from 'react-native'
import { links } from '../../controls/frame/links'
import { Icon } from '../../controls/Icon'
import { Txt } from '../../controls/Txt'
import { useT } from '../../languages/useT'
import { badgeOf, stampOf, type TalkRow } from '../../talk/talkRows'
import { useTheme } from '../../theme/useTheme'
import { CardLine } from './CardLine'
import type { PeopleCard } from './peopleCard'
import { hueOf, initialsOf } from './words'

/**
 * The lightness of the circle and the ink of the initials belong together: dark letters on the
 * light circle, white ones on the dark circle. Change one only with the other.
 */
const FACES = { light: { lightness: 68, ink: '#14171c' }, dark: { lightness: 38, ink: '#ffffff' } }

/**
 * The hue comes from the id and not from the title, so a conversation keeps its colour when it is
 * renamed. The online dot has a border in the page's background colour, which sets it off from the
 * circle.
 */
function Face({ row }: { row: TalkRow }) {
  const theme = useTheme()
  const { lightness, ink } = FACES[theme.scheme]
  return (
    <View style={[styles.face, { backgroundColor: `hsl(${hueOf(row.id)}, 42%, ${lightness}%)` }]}>
      <Txt fixed font="semibold" size={12} color={ink}>
        {initialsOf(row.title)}
      </Txt>
      {row.online && <View style={[styles.online, { backgroundColor: theme.pos, borderColor: theme.bg }]} />}
    </View>
  )
}

/**
 * The label is made of title and preview only, while an empty preview is replaced on the screen by
 * a fixed phrase. The mention mark is a text inside the preview's text, so both share one line and
 * are cut together.
 */
export function PeopleCardRows({ card, now }: { card: PeopleCard; now: number }) {
  const theme = useTheme()
  const t = useT()
  return (
    <>
      {card.rows.map((row, at) => (
        <CardLine
          key={row.id}
          href={links.talk(row.id)}
          first={at === 0}
          label={`${row.title}. ${row.preview}`}
        >
          <Face row={row} />
          <View style={styles.fill}>
            <View style={styles.top}>
              <Txt numberOfLines={1} font="medium" size={13.5} style={styles.fill}>
                {row.title}
              </Txt>
              <Txt font="mono" size={10.5} color="ink3">
                {stampOf(row.lastAt, now)}
              </Txt>
            </View>
            <Txt numberOfLines={1} size={12.5} color="ink2">
              {row.mentions > 0 && (
                <Txt font="mono" size={10} color="accentText">
                  {`${t('one.people.mention').toUpperCase()}\u00a0 `}
                </Txt>
              )}
              {row.preview || t('one.people.empty')}
            </Txt>
          </View>
          <View style={[styles.count, { backgroundColor: theme.accent }]}>
            <Txt fixed font="bold" size={11} color="accentInk">
              {badgeOf(row.unread)}
            </Txt>
          </View>
        </CardLine>
      ))}
      {card.more > 0 && (
        <CardLine href="/talk">
          <Txt font="medium" size={12.5} color="ink2" style={styles.fill}>
            {t('one.people.more', { n: card.more })}
          </Txt>
          <Icon name="chevron" size={13} color={theme.ink3} />
        </CardLine>
      )}
    </>
  )
}

/**
 * `minWidth: 0` lets a long title shrink, so that the stamp and the count keep their room. The
 * count has a least width equal to its height: one digit gives a circle, more digits a pill.
 */
const styles = StyleSheet.create({
  face: { width: 34, height: 34, borderRadius: 17, alignItems: 'center', justifyContent: 'center' },
  online: {
    position: 'absolute',
    right: -1,
    bottom: -1,
    width: 11,
    height: 11,
    borderRadius: 6,
    borderWidth: 2,
  },
  fill: { flex: 1, minWidth: 0 },
  top: { flexDirection: 'row', alignItems: 'baseline', gap: 8, marginBottom: 1 },
  count: {
    minWidth: 20,
    height: 20,
    paddingHorizontal: 6,
    borderRadius: 10,
    alignItems: 'center',
    justifyContent: 'center',
  },
})
