/*
 * Shows the card in which a person writes a note, picks its kind and attaches evidence. Text, kind
 * and files live in the note store and each edit goes straight there, so the card can unmount
 * without losing them. Sending and capturing belong to the work object passed in, whose busy and
 * error state locks the controls and fills the error line. Minimizing and closing go through the
 * tool store, which the parent reads to decide whether this card is drawn.
 */
import { router, usePathname } from 'expo-router'
import { useEffect } from 'react'
import { Image, Keyboard, ScrollView, StyleSheet, TextInput, useWindowDimensions, View } from 'react-native'
import { useStore } from 'zustand'
import { Button } from '../../controls/Button'
import { Small } from '../../controls/cards/Small'
import { useBottomChrome } from '../../controls/frame/bottomChrome'
import { useInsets } from '../../controls/frame/insets'
import { KeyboardRoom } from '../../controls/frame/keyboard/KeyboardRoom'
import { GROWING } from '../../controls/inputs/growingField'
import { inputDefaults } from '../../controls/inputs/inputDefaults'
import { Appear } from '../../controls/motion/Appear'
import { Press } from '../../controls/Press'
import { Caption, Heading, Txt } from '../../controls/Txt'
import { defineCopy } from '../../languages/defineCopy'
import { useT } from '../../languages/useT'
import { useBackButton } from '../../platform/backButton'
import { useFileAddress } from '../../platform/files/files'
import { settings } from '../../platform/settings'
import { useSessionStore } from '../../session/sessionStore'
import { type Theme, useTheme } from '../../theme/useTheme'
import { EvidenceVideo } from '../EvidenceVideo'
import { canRecordScreen, MAX_FILES } from '../evidence'
import { changeNote, type EvidenceFile, useFeedbackTool, useToolNote } from '../feedbackTool'
import { ErrorLine } from '../outboxParts'
import { NOTE_CHARS } from '../useOutbox'
import type { ToolWork } from './toolWork'

const useCopy = defineCopy({
  en: { close: 'Close', remove: 'Remove' },
  ru: { close: 'Закрыть', remove: 'Убрать' },
})

/**
 * What everybody can choose. The kind 'ticket' is added for staff only, and its label is not
 * translated.
 */
const KINDS = ['bug', 'idea', 'feedback', 'other'] as const

const changeTool = useFeedbackTool.setState

export const isStaffAddress = (email: string): boolean =>
  /^[^\s@]+@([^\s@]+)$/.exec(email.trim())?.[1]?.toLowerCase() === settings.staffMailDomain.toLowerCase()

/**
 * Shared with the pills, so that the tool looks the same folded and open.
 */
export const floatingLook = (theme: Theme) => ({
  backgroundColor: theme.bg1,
  borderWidth: 1,
  borderColor: theme.borderStrong,
  boxShadow: '0px 10px 32px rgba(0, 0, 0, 0.3)',
})

function minimize(): void {
  // Put away first, because the field that holds the keyboard is about to leave with the card.
  Keyboard.dismiss()
  changeTool({ minimized: true })
}

function close(): void {
  Keyboard.dismiss()
  useFeedbackTool.getState().close()
}

function openMine(): void {
  // Without this the card would go on lying over the list that is opened next.
  close()
  router.navigate('/feedback')
}

/** The card of the open tool. It stays clear of the dock, and rides on the keyboard. */
export function ToolPanel({ work }: { work: ToolWork }) {
  // Null in a session that has only a token; such a person gets the ordinary kinds.
  const email = useSessionStore((session) => session.email)
  const t = useT()
  const copy = useCopy()
  const theme = useTheme()
  const { path } = useFeedbackTool()
  const { text, kind, files } = useToolNote()
  const { busy, error } = useStore(work.store)
  // Named in the caption when the tool was opened without a path.
  const here = usePathname()
  const insets = useInsets()
  const chrome = useBottomChrome()
  // At most 62% of the window: 496 of a height of 800. Longer content scrolls inside the card.
  const maxHeight = useWindowDimensions().height * 0.62
  // With MAX_FILES attached, the four ways to add evidence are off until a file is removed.
  const cannotAdd = busy || files.length >= MAX_FILES
  const kinds = isStaffAddress(email ?? '') ? ([...KINDS, 'ticket'] as const) : KINDS
  // The back button folds the card into its pill and so keeps the note at hand.
  useBackButton(minimize)
  // Runs on each mount, so a file deleted while the tool was closed or folded leaves the note
  // before it can be sent. The void keeps the promise from being returned, as React would take it
  // for a cleanup function.
  useEffect(() => void work.dropGone(), [work])

  // Taps count as handled, so a button works at the first tap while the keyboard is up. File rows
  // are keyed from the end: three files have the keys 3, 2 and 1, and removing the first leaves 2
  // and 1, so the rows that stay keep their identity. The room below the card reserves at least
  // the dock's height; with a bottom inset of 34 and no extra chrome that is 34 + 66 - 8 = 92, and
  // the padding of 8 makes it 100.
  return (
    <>
      <Appear style={[styles.card, floatingLook(theme), { maxHeight, marginTop: insets.top + 10 }]}>
        <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.content}>
          <View style={styles.line}>
            <Heading style={styles.wide}>{t('fbtool.title')}</Heading>
            <Small label={t('fbtool.minimize')} onPress={minimize} />
            <Small label="×" name={copy.close} disabled={busy} onPress={close} />
          </View>
          <Caption>{`${t('fbtool.screen')}: ${path || here} · ${t('fbtool.private')}`}</Caption>
          <View style={styles.wrap}>
            {kinds.map((one) => (
              <Press
                key={one}
                selected={one === kind}
                onPress={() => changeNote({ kind: one })}
                hitSlop={{ top: 6, bottom: 6 }}
                style={[styles.chip, { backgroundColor: one === kind ? theme.accent : theme.surface }]}
              >
                <Txt
                  fixed
                  font="semibold"
                  size={12.5}
                  color={one !== kind ? 'ink1' : theme.scheme === 'dark' ? 'bg' : 'accentInk'}
                >
                  {one === 'ticket' ? 'Ticket' : t(`fbtool.kind.${one}`)}
                </Txt>
              </Press>
            ))}
          </View>
          <TextInput
            {...GROWING.props}
            multiline
            value={text}
            onChangeText={(typed) => changeNote({ text: typed })}
            editable={!busy}
            maxLength={NOTE_CHARS}
            placeholder={t('fbtool.placeholder')}
            aria-label={t('fbtool.placeholder')}
            placeholderTextColor={theme.ink3}
            {...inputDefaults(theme.accent)}
            style={[
              styles.field,
              GROWING.style,
              {
                color: theme.ink,
                fontFamily: theme.type.family.sans,
                backgroundColor: theme.surface,
                borderColor: theme.border,
              },
            ]}
          />
          <View style={styles.wrap}>
            <Small label={t('fbtool.shot')} disabled={cannotAdd} onPress={work.screenshot} />
            <Small
              label={t('fbtool.record')}
              disabled={cannotAdd || !canRecordScreen}
              onPress={work.record}
            />
            <Small label={t('fbtool.gallery')} disabled={cannotAdd} onPress={work.gallery} />
            <Small label={t('fbtool.camera')} disabled={cannotAdd} onPress={work.camera} />
          </View>
          <Caption size={11.5} line={16}>
            {t(canRecordScreen ? 'fbtool.recordHint' : 'fbtool.recordUnavailable')}
          </Caption>
          {files.map((file, place) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: from the end, so that a second tap does not count for the next file
            <View key={files.length - place} style={styles.line}>
              <FileFace file={file} />
              <Small
                label="×"
                name={`${copy.remove} ${file.name}`}
                disabled={busy}
                onPress={() => changeNote({ files: files.filter((_, at) => at !== place) })}
              />
            </View>
          ))}
          <ErrorLine>{error}</ErrorLine>
          <View style={styles.line}>
            <Button
              variant="primary"
              label={t(busy ? 'fbtool.wait' : 'fbtool.send')}
              disabled={busy || !text.trim()}
              onPress={work.send}
              style={styles.action}
            />
            <Button label={t('fbtool.mine')} disabled={busy} onPress={openMine} style={styles.action} />
          </View>
        </ScrollView>
      </Appear>
      <View style={styles.room}>
        <KeyboardRoom least={Math.max(insets.bottom, 10) + 66 + chrome - ABOVE_KEYBOARD} />
      </View>
    </>
  )
}

/**
 * One attached file: a preview, then its name and its size in units of 1024 × 1024 bytes with one
 * decimal, so 1572864 bytes read as 1.5.
 */
function FileFace({ file }: { file: EvidenceFile }) {
  const t = useT()
  // While there is no address, the preview is left out and the caption stands alone.
  const uri = useFileAddress(file)
  const { name, mime, size } = file
  // The mime type alone decides between the player and the still image.
  const isVideo = mime.startsWith('video/')
  return (
    <>
      {uri && (isVideo ? <EvidenceVideo uri={uri} /> : <Image source={{ uri }} style={styles.thumbnail} />)}
      <Caption numberOfLines={2} color="ink1" style={styles.wide}>
        {`${isVideo ? '▶ ' : ''}${name} · ${(size / 1024 / 1024).toFixed(1)} ${t('fbtool.mb')}`}
      </Caption>
    </>
  )
}

/**
 * The gap between card and keyboard. It is the padding of the room and is subtracted from its
 * least height, so a change here moves the card over the keyboard but not over the dock.
 */
const ABOVE_KEYBOARD = 8

/**
 * The card may shrink, which lets it give way when the keyboard takes room, and it clips scrolled
 * content at its round corners. The room below takes no touches, so the dock under it stays
 * usable.
 */
const styles = StyleSheet.create({
  card: { flexShrink: 1, width: '100%', maxWidth: 640, borderRadius: 22, overflow: 'hidden' },
  room: { paddingTop: ABOVE_KEYBOARD, pointerEvents: 'none' },
  content: { padding: 14, gap: 10 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  wrap: { flexDirection: 'row', flexWrap: 'wrap', gap: 6 },
  wide: { flex: 1 },
  chip: { height: 32, paddingHorizontal: 13, borderRadius: 16, justifyContent: 'center' },
  field: {
    minHeight: 76,
    maxHeight: 150,
    padding: 12,
    borderRadius: 14,
    borderWidth: 1,
    fontSize: 16,
    textAlignVertical: 'top',
  },
  thumbnail: { width: 70, height: 48, borderRadius: 8 },
  action: { flex: 1, height: 44, paddingHorizontal: 10 },
})
