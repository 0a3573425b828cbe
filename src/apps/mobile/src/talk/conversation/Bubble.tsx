/*
 * Draws one message with its author, its marked mentions, its time and its reactions, or a dashed
 * box in place of a message whose sender is blocked. The bubble takes the message, the roster and
 * the person's own id from its parent and keeps no state. A long press and the "+" chip both lead
 * to onOpenReactions with the message's id, so the sheet itself belongs to the parent. A press on
 * a reaction goes straight to the store instead, and the new count shows once a changed message
 * comes down.
 */
import type { TalkMessage, TalkReaction } from '@corvane/core/talk/frames'
import { FACE_GLYPH, isReactionFace } from '@corvane/core/talk/reactionFaces'
import { StyleSheet, View } from 'react-native'
import { Chip } from '../../controls/Chip'
import { alpha } from '../../controls/colour'
import { Press } from '../../controls/Press'
import { Hint, Txt } from '../../controls/Txt'
import { useT } from '../../languages/useT'
import { playHaptic } from '../../platform/vibration/haptics'
import { type Theme, useTheme } from '../../theme/useTheme'
import { clockOf } from '../talkRows'
import type { TalkState } from '../talkState'
import { useTalk } from '../talkStore'
import { FACE_MEANING } from './faces'
import { markMentions } from './mentions'

const LONG_PRESS_MS = 280
/**
 * Neighbouring chips stand 4 apart, so 2 on each side lets their touch areas meet without
 * overlapping. Above and below, the 24 of a chip's height grows to 36.
 */
const CHIP_SLOP = { top: 4, bottom: 8, left: 2, right: 2 }

interface BubbleProps extends Pick<TalkState, 'roster' | 'selfId'> {
  message: TalkMessage
  mine: boolean
  /** Stands above the bubble. */
  author: string | null
  /** A search has just led here. */
  found: boolean
  onOpenReactions: (messageId: string) => void
}

/**
 * A found message outranks an own one in fill and border, and a mention changes only the border.
 * Somebody else's message that mentions the person keeps the plain surface with an accent border
 * of 1.5; an own message that was found gets the fill of 0.24 and a full accent border of 1.
 */
function lookOf(theme: Theme, mine: boolean, found: boolean, mentionsMe: boolean) {
  return {
    backgroundColor: found ? alpha(theme.accent, 0.24) : mine ? alpha(theme.accent, 0.16) : theme.surface,
    borderColor: found || mentionsMe ? theme.accent : mine ? alpha(theme.accent, 0.4) : theme.border,
    borderWidth: mentionsMe && !mine ? 1.5 : 1,
  }
}

export function Bubble({ message, mine, author, roster, selfId, found, onOpenReactions }: BubbleProps) {
  const theme = useTheme()
  const t = useT()
  const { id, text, mentions, sentAt, reactions } = message
  // A message may come without mentions, and the own id may still be unknown; both count as not
  // mentioned.
  const mentionsMe = selfId !== null && (mentions?.includes(selfId) ?? false)
  const clock = clockOf(sentAt)
  return (
    <View style={[styles.message, mine && styles.mine]}>
      {author ? (
        <Txt numberOfLines={1} font="medium" size={12} color="ink2" style={styles.author}>
          {author}
        </Txt>
      ) : null}
      <Press
        testID={found ? 'talk-found' : 'talk-bubble'}
        // A screen reader reads the name in place of the content, so the name must hold the message.
        aria-label={`${text} ${clock}, ${t('talk.react')}`}
        delayLongPress={LONG_PRESS_MS}
        onLongPress={() => {
          // The tick tells the finger that the press was held long enough, before the sheet has
          // appeared.
          playHaptic('light')
          onOpenReactions(id)
        }}
        style={[
          styles.bubble,
          mine ? styles.ownCorner : styles.theirCorner,
          lookOf(theme, mine, found, mentionsMe),
        ]}
      >
        <Txt size={15} line={21}>
          {markMentions(text, mentions, roster, selfId).map((segment, at) =>
            segment.mention === 'none' ? (
              segment.text
            ) : (
              // biome-ignore lint/suspicious/noArrayIndexKey: the parts of a text have only their order
              <Txt key={at} color="accentText" font={segment.mention === 'me' ? 'semibold' : undefined}>
                {segment.text}
              </Txt>
            ),
          )}
        </Txt>
        <Txt font="mono" size={10} color={mine || found ? 'ink2' : 'ink3'} align="right">
          {clock}
        </Txt>
      </Press>
      <View style={[styles.reactions, mine && styles.ownReactions]}>
        {reactions.map((reaction) => (
          <Reaction key={reaction.face} messageId={id} reaction={reaction} />
        ))}
        <Press
          aria-label={t('talk.react')}
          hitSlop={CHIP_SLOP}
          onPress={() => onOpenReactions(id)}
          style={[styles.chip, { borderColor: theme.hairline }]}
        >
          <Txt fixed font="mono" size={12} color="ink3">
            +
          </Txt>
        </Press>
      </View>
    </View>
  )
}

function Reaction({
  messageId,
  reaction: { face, count, mine },
}: {
  messageId: string
  reaction: TalkReaction
}) {
  // A face that is not known here shows its raw name as both glyph and meaning. It can still be
  // pressed, since react gets the face just as it came.
  const theme = useTheme()
  const t = useT()
  // A newer hub may know more faces.
  const [glyph, meaning] = isReactionFace(face) ? [FACE_GLYPH[face], t(FACE_MEANING[face])] : [face, face]
  // This flag belongs to the reaction and not to the message, so a chip can be accented under
  // anybody's bubble.
  const look = mine
    ? { backgroundColor: alpha(theme.accent, 0.18), borderColor: alpha(theme.accent, 0.5) }
    : { backgroundColor: theme.surface, borderColor: theme.border }
  return (
    <Press
      aria-label={`${meaning} · ${count}`}
      selected={mine}
      hitSlop={CHIP_SLOP}
      onPress={() => useTalk.getState().react(messageId, face)}
      style={[styles.chip, look]}
    >
      <Txt fixed font="mono" size={11} color={mine ? 'accentText' : 'ink1'}>{`${glyph} ${count}`}</Txt>
    </Press>
  )
}

/** Stands for a message of somebody whom the person has blocked. */
export function HiddenBubble({ onUnblock }: { onUnblock: () => void }) {
  const theme = useTheme()
  const t = useT()
  return (
    <View style={[styles.hidden, { borderColor: theme.borderStrong }]}>
      <Hint size={13} color="ink3">
        {t('talk.blockedMessage')}
      </Hint>
      <Chip label={t('talk.unblock')} onPress={onUnblock} />
    </View>
  )
}

/**
 * The 86% is a share of the whole message row, so author, bubble and reactions each carry it and
 * end at the same width. The corner styles lower one bottom corner from 18 to 6, the right one for
 * own messages and the left one for others.
 */
const styles = StyleSheet.create({
  message: { alignItems: 'flex-start', gap: 3 },
  mine: { alignItems: 'flex-end' },
  author: { maxWidth: '86%', paddingHorizontal: 4 },
  bubble: {
    maxWidth: '86%',
    gap: 2,
    paddingTop: 8,
    paddingBottom: 6,
    paddingHorizontal: 12,
    borderRadius: 18,
  },
  ownCorner: { borderBottomRightRadius: 6 },
  theirCorner: { borderBottomLeftRadius: 6 },
  reactions: { maxWidth: '86%', flexDirection: 'row', flexWrap: 'wrap', gap: 4 },
  ownReactions: { justifyContent: 'flex-end' },
  chip: {
    height: 24,
    minWidth: 30,
    paddingHorizontal: 8,
    borderWidth: 1,
    borderRadius: 12,
    alignItems: 'center',
    justifyContent: 'center',
  },
  hidden: {
    alignSelf: 'flex-start',
    maxWidth: '86%',
    gap: 8,
    padding: 12,
    borderWidth: 1,
    borderStyle: 'dashed',
    borderRadius: 18,
  },
})
