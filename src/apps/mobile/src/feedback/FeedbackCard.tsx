/*
 * Draws a sent note as a card. The request text is split into a tag and the words to show, and the
 * tag picks the label, the colour and the wording once the note is done. Attachments are loaded
 * from the service with the session's token, as video or as picture according to their media type.
 */
import { encodeSegment } from '@corvane/core/http'
import { Image, Platform, StyleSheet, View } from 'react-native'
import { Card } from '../controls/cards/cardParts'
import { alpha } from '../controls/colour'
import { Caption, Txt } from '../controls/Txt'
import { useT } from '../languages/useT'
import { APP_BASE_URL } from '../service/origins'
import { getSessionContext } from '../service/sessionContext'
import { useTheme } from '../theme/useTheme'
import { EvidenceVideo } from './EvidenceVideo'
import { type FeedbackNote, MEDIA_PATH, splitFeedbackRequest } from './feedbackClient'

const NAMED_KINDS = ['bug', 'idea', 'question', 'money', 'access'] as const

function dateOf(time: string | number): string {
  const date = new Date(time)
  // An unreadable time gives an invalid `Date`, whose `getTime()` is NaN; a dash is shown instead.
  return Number.isNaN(date.getTime()) ? '—' : date.toLocaleDateString()
}

/** One note that was sent: its kind, how it stands, what was attached and what the team said. */
export function FeedbackCard({ note }: { note: FeedbackNote }) {
  const t = useT()
  const theme = useTheme()
  const { kind: tagged, text } = splitFeedbackRequest(note.request)
  // A missing or unknown tag falls back to "feedback", so the translation key below is always one
  // of six.
  const kind = NAMED_KINDS.find((one) => one === tagged) ?? 'feedback'
  // Colours and "done" texts exist for three outcomes only. A "money" note keeps its own label but
  // takes the colour and the done text of "feedback"; a "bug" note keeps "bug" for all of them.
  const outcome = kind === 'bug' || kind === 'idea' ? kind : 'feedback'
  const isDone = note.status === 'done'
  return (
    <Card edge={isDone ? alpha(theme.pos, 0.45) : undefined}>
      <View style={styles.top}>
        <Txt
          font="mono"
          size={11}
          color={{ bug: 'neg', idea: 'warn', feedback: 'accentText' }[outcome]}
          style={styles.capitals}
        >
          {t(`feedback.kind.${kind}`)}
        </Txt>
        <Caption font="semibold" color={isDone ? 'pos' : 'ink3'}>
          {t(isDone ? `feedback.done.${outcome}` : 'feedback.open')}
        </Caption>
      </View>
      <Txt selectable size={14.5} line={21}>
        {text}
      </Txt>
      {note.attachments?.map((attachment) => (
        <Attachment key={attachment.id} {...attachment} />
      ))}
      <Caption size={11.5}>
        {[dateOf(note.createdAt), note.page?.platform || 'android', note.page?.build || '—'].join(' · ')}
      </Caption>
      {note.reply ? (
        <View
          style={[
            styles.reply,
            { backgroundColor: alpha(theme.accent, 0.09), borderColor: alpha(theme.accent, 0.3) },
          ]}
        >
          <Txt font="mono" size={10.5} color="accentText" style={styles.capitals}>
            {t('feedback.teamReply')}
          </Txt>
          <Txt selectable line={20}>
            {note.reply}
          </Txt>
        </View>
      ) : null}
    </Card>
  )
}

function Attachment({ id, name, mime }: { id: string; name: string; mime: string }) {
  // The id is encoded so that it stays a single segment of the path.
  const uri = `${APP_BASE_URL}${MEDIA_PATH}/${encodeSegment(id)}`
  const { token } = getSessionContext()
  // Without a token the header is left out altogether, rather than sent with an empty value.
  const headers = token ? { Authorization: `Bearer ${token}` } : undefined
  return (
    <View style={styles.attachment}>
      {mime.startsWith('video/') ? (
        <EvidenceVideo uri={uri} headers={headers} />
      ) : (
        // Android takes headers only from a list of sources.
        <Image
          source={headers && Platform.OS === 'android' ? [{ uri, headers }] : { uri }}
          aria-label={name}
          resizeMode="contain"
          style={styles.picture}
        />
      )}
      <Caption size={11.5}>{name}</Caption>
    </View>
  )
}

const styles = StyleSheet.create({
  top: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 12 },
  capitals: { textTransform: 'uppercase', letterSpacing: 1.2 },
  attachment: { gap: 4 },
  picture: { width: '100%', height: 180 },
  reply: { gap: 5, padding: 12, borderRadius: 12, borderWidth: 1 },
})
