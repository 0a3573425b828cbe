/*
 * Shows what can be done with a message as a chain of sheets, of which the parent holds the
 * current one. Each step calls show with the next sheet, or with null to close: reacting may lead
 * on to reporting or blocking, and a report ends in a sheet that tells how it went. Reactions and
 * reports go to the store from here, while a block is handed to the parent, which also closes the
 * sheet or shows the failure.
 */
import { FACE_GLYPH, REACTION_ORDER, type ReactionFace } from '@corvane/core/talk/reactionFaces'
import { StyleSheet, View } from 'react-native'
import { Button } from '../../controls/Button'
import { ListItem } from '../../controls/cards/ListItem'
import { Press } from '../../controls/Press'
import { pressFill } from '../../controls/pressFill'
import { BottomSheet } from '../../controls/sheets/BottomSheet'
import { ConfirmSheet } from '../../controls/sheets/ConfirmSheet'
import { Hint, Txt } from '../../controls/Txt'
import { type StringKey, useT } from '../../languages/useT'
import { useTheme } from '../../theme/useTheme'
import { useTalk } from '../talkStore'
import { FACE_MEANING } from './faces'

/**
 * Each kind carries just what its sheet needs. Blocking is about a person and not a message, so it
 * holds the user's id; done holds the key of the text, which is translated only when drawn.
 */
export type MessageSheet =
  | { kind: 'react'; messageId: string }
  | { kind: 'report'; messageId: string }
  | { kind: 'block'; userId: string }
  | { kind: 'done'; message: StringKey }

/**
 * Each word is both sent as the reason and used as the end of a translation key, so a new one
 * needs its "talk.report." text too.
 */
const REPORT_REASONS = ['spam', 'abuse', 'inappropriate', 'other'] as const

interface MessageSheetsProps {
  conversationId: string
  sheet: MessageSheet
  show: (sheet: MessageSheet | null) => void
  onBlock: (userId: string) => void
}

/** What can be done with a message, one sheet at a time. */
export function MessageSheets({ conversationId, sheet, show, onBlock }: MessageSheetsProps) {
  const t = useT()
  const close = () => show(null)
  const report = async (messageId: string, reason: string) => {
    // There are three outcomes: true is sent, false is a refusal, and null means that no answer
    // came. The last has words of its own, because the report may have arrived all the same.
    const isSent = await useTalk.getState().reportMessage(messageId, reason)
    const failure = isSent === null ? 'talk.reportUnanswered' : 'talk.reportFailed'
    // Until the answer is there, the list of reasons stays open.
    show({ kind: 'done', message: isSent ? 'talk.reportSent' : failure })
  }
  switch (sheet.kind) {
    case 'react':
      return <ReactionSheet conversationId={conversationId} messageId={sheet.messageId} show={show} />
    case 'report':
      return (
        <BottomSheet key="report" title={t('talk.reportTitle')} onClose={close} gap={8}>
          <Hint size={14} line={21}>
            {t('talk.reportHint')}
          </Hint>
          {REPORT_REASONS.map((reason) => (
            <ListItem
              key={reason}
              title={t(`talk.report.${reason}`)}
              onPress={() => void report(sheet.messageId, reason)}
            />
          ))}
        </BottomSheet>
      )
    case 'block':
      return (
        <ConfirmSheet
          title={t('talk.blockTitle')}
          text={t('talk.blockHint')}
          cancelLabel={t('talk.cancel')}
          confirmLabel={t('talk.blockConfirm')}
          tone="neg"
          onConfirm={() => onBlock(sheet.userId)}
          onClose={close}
        />
      )
    case 'done':
      // The keys of this sheet and the report sheet differ, so React mounts a new one when the
      // result takes the place of the reasons, rather than changing the open one.
      return (
        <BottomSheet key="done" title={t('talk.actions')} onClose={close} gap={16}>
          <Hint role="alert" size={14} line={21}>
            {t(sheet.message)}
          </Hint>
          <Button variant="primary" label={t('talk.done')} onPress={close} style={styles.done} />
        </BottomSheet>
      )
  }
}

function ReactionSheet({
  conversationId,
  messageId,
  show,
}: Pick<MessageSheetsProps, 'conversationId' | 'show'> & { messageId: string }) {
  const t = useT()
  // Undefined for an own message and for one that is not among the loaded messages. Reporting and
  // blocking are then left out, and only the faces remain.
  const sender = useTalk(({ messages, selfId }) => {
    const from = messages.get(conversationId)?.find(({ id }) => id === messageId)?.from
    return from === selfId ? undefined : from
  })
  // Closes without waiting for the hub, as the result will show at the bubble.
  const react = (face: ReactionFace) => {
    useTalk.getState().react(messageId, face)
    show(null)
  }
  return (
    <BottomSheet title={t('talk.reactTitle')} onClose={() => show(null)} gap={8}>
      <View style={styles.faces}>
        {REACTION_ORDER.map((face) => (
          <FaceButton key={face} face={face} onPress={() => react(face)} />
        ))}
      </View>
      {sender !== undefined && (
        <>
          <ListItem
            title={t('talk.report')}
            leading="shield"
            tone="warn"
            onPress={() => show({ kind: 'report', messageId })}
          />
          <ListItem
            title={t('talk.block')}
            leading="x"
            tone="neg"
            onPress={() => show({ kind: 'block', userId: sender })}
          />
        </>
      )}
    </BottomSheet>
  )
}

function FaceButton({ face, onPress }: { face: ReactionFace; onPress: () => void }) {
  const theme = useTheme()
  const t = useT()
  return (
    <Press
      shrinks
      onPress={onPress}
      style={(state) => [
        styles.face,
        { backgroundColor: pressFill(theme, state), borderColor: theme.border },
      ]}
    >
      <Txt aria-hidden fixed font="mono" size={17} line={24} color="accentText">
        {FACE_GLYPH[face]}
      </Txt>
      <Txt numberOfLines={1} fixed size={11} color="ink2">
        {t(FACE_MEANING[face])}
      </Txt>
    </Press>
  )
}

/**
 * A basis of 21% puts four faces in a row, since a fifth would need 105%. Growing then shares out
 * what the four and their gaps leave over.
 */
const styles = StyleSheet.create({
  done: { alignSelf: 'stretch' },
  faces: { flexDirection: 'row', flexWrap: 'wrap', gap: 8, marginBottom: 6 },
  face: {
    flexBasis: '21%',
    flexGrow: 1,
    height: 68,
    gap: 4,
    paddingHorizontal: 2,
    borderWidth: 1,
    borderRadius: 16,
    alignItems: 'center',
    justifyContent: 'center',
  },
})
