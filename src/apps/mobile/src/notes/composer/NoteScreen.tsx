/*
 * Shows the form for one note, with the notes kept on this device listed below it. `NoteScreen`
 * settles from the route and the session whose note it is, or asks the person to sign in.
 * `NoteForm` then creates one composer for that owner, opens it while the form is mounted and
 * draws what its store holds. Edits, saves and picked originals all go through the composer; only
 * the chosen mode is state of the form itself.
 */
import { router } from 'expo-router'
import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useStore } from 'zustand'
import { ErrorLine, StatusLine } from '../../capture/Outcome'
import { Button } from '../../controls/Button'
import { leaveScreen } from '../../controls/frame/leaveScreen'
import { links } from '../../controls/frame/links'
import { Screen } from '../../controls/frame/Screen'
import { useRouteParams } from '../../controls/frame/useRouteParams'
import { Field } from '../../controls/inputs/Field'
import { Caption, Heading, Hint, Txt } from '../../controls/Txt'
import { getLang, type Translate, t as textIn, useT } from '../../languages/useT'
import { PermissionNotice } from '../../permissions/PermissionNotice'
import { useCaptureOwner } from '../../session/captureOwner'
import { SignInGate } from '../../signIn/SignInGate'
import { Action, Actions } from '../Action'
import { GUEST } from '../noteFiles'
import { Panel } from '../Panel'
import { createComposer } from './composer'
import { OriginalControls } from './OriginalControls'

/**
 * The order here is the order of the buttons. The first mode comes from the route unchecked: one
 * that is not listed leaves every button unticked.
 */
const MODES = ['text', 'photo', 'audio', 'circle', 'video'] as const
const TITLE_MAX = 200
const TEXT_MAX = 20_000
/**
 * In characters. It shortens the text that names a note in the list when the note has neither a
 * title nor an attachment.
 */
const LABEL_MAX = 70

/** Looks the language up at each call, because the composer stays when the person changes it. */
const inCurrentLanguage: Translate = (key, values) => textIn(key, getLang(), values)

/** Writes one note, for the Library or for this device; in local mode also before anybody has signed in. */
export function NoteScreen() {
  const t = useT()
  const params = useRouteParams('local', 'guest', 'mode')
  const person = useCaptureOwner()
  const local = params.local === '1'
  // A guest's note needs local mode, and then either the `guest` parameter or nobody signed in.
  // With `guest=1` but without `local=1` the owner is still the person, and with no person the
  // gate is shown.
  const owner = local && (params.guest === '1' || !person) ? GUEST : person
  if (!owner) return <SignInGate title={t('note.title')} text={t('note.gate')} />
  // The composer is made once per mount and keeps its owner, so the key forces a new form when the
  // owner or the local mode changes. Without it, one person's draft would stay in the form of the
  // next.
  return <NoteForm key={`${owner} ${local}`} owner={owner} local={local} firstMode={params.mode || 'text'} />
}

/**
 * Needs an owner that stays the same while it is mounted, which the key given by `NoteScreen`
 * ensures.
 */
function NoteForm({ owner, local, firstMode }: { owner: string; local: boolean; firstMode: string }) {
  const t = useT()
  // The initializer form runs only on the first render; a plain call would make a new composer on
  // each one.
  const [composer] = useState(() =>
    createComposer({ owner, local, t: inCurrentLanguage, onSavedToCloud: () => router.replace('/library') }),
  )
  // `open` returns the function that closes the composer, and the effect hands it to React as its
  // cleanup. Leaving out the return value would keep the composer open after the screen has gone.
  useEffect(() => composer.open(), [composer])
  const { draft, loaded, busy, localNotes, error, status, notice } = useStore(composer.store)
  const [mode, setMode] = useState(firstMode)
  // Until the stored draft is loaded the fields stay locked, so nothing is typed into a form that
  // is about to be filled.
  const isLocked = busy || !loaded
  // A title alone is not enough to save, and neither is a text of spaces: there must be words or
  // an original.
  const cannotSave = isLocked || !(draft.text.trim() || draft.attachment)

  const form = (
    <>
      <Hint>{t(local ? 'note.hintLocal' : 'note.hintCloud')}</Hint>
      <Actions>
        {MODES.map((one) => (
          <Action
            key={one}
            fills
            label={t(`note.mode.${one}`)}
            selected={one === mode}
            disabled={isLocked}
            onPress={() => setMode(one)}
          />
        ))}
      </Actions>
      <Field
        name={t('note.titleField')}
        placeholder={t('note.titlePlaceholder')}
        maxLength={TITLE_MAX}
        editable={!isLocked}
        value={draft.title}
        onChangeText={(title) => composer.edit({ title })}
      />
      <Field
        multiline
        numberOfLines={6}
        name={t('note.textField')}
        placeholder={t('note.textPlaceholder')}
        maxLength={TEXT_MAX}
        editable={!isLocked}
        value={draft.text}
        onChangeText={(text) => composer.edit({ text })}
      />
      <OriginalControls composer={composer} mode={mode} />
      <Caption color="ink2" line={17}>
        {t('note.limits')}
      </Caption>
      <Button
        variant={local ? 'primary' : 'block'}
        label={t('note.saveDevice')}
        disabled={cannotSave}
        onPress={composer.saveOnDevice}
        style={styles.wide}
      />
      {local ? (
        <Button label={t('note.connectSync')} disabled={isLocked} onPress={() => router.replace('/')} />
      ) : (
        <Button
          variant="primary"
          label={t(busy ? 'note.saving' : 'note.saveCloud')}
          disabled={cannotSave}
          onPress={composer.saveToCloud}
          style={styles.wide}
        />
      )}
      <StatusLine text={status ? t(status) : ''} />
      {owner !== GUEST && (
        <Actions>
          <Action
            label={t('note.beforeSignIn')}
            disabled={isLocked}
            onPress={() => router.push(links.note({ local: 1, guest: 1 }))}
          />
        </Actions>
      )}
      {localNotes.length > 0 && <Heading>{t('note.onDevice', { n: localNotes.length })}</Heading>}
    </>
  )

  // The form is the header of the list, so that both scroll as one. Pressing a local note opens it
  // in the composer above, and the rows are locked along with the fields.
  return (
    <Screen
      kind="modal"
      title={t('note.title')}
      onBack={null}
      trailing={<Action label={t('note.back')} onPress={leaveScreen} />}
      // Stays in view: the end of the form is below the window's edge on most phones.
      footer={
        notice || error ? (
          <View style={styles.trouble}>
            {notice && <PermissionNotice kind={notice} />}
            <ErrorLine text={error} />
          </View>
        ) : null
      }
    >
      <Screen.List
        bottom={80}
        gap={12}
        header={form}
        data={localNotes}
        keyOf={({ id }) => id}
        recycle
        row={({ id, title, text, attachment }) => (
          <Panel disabled={isLocked} onPress={() => composer.openLocalNote(id)}>
            <Txt font="medium" size={14.5} line={21}>
              {title.trim() || attachment?.name || text.slice(0, LABEL_MAX)}
            </Txt>
          </Panel>
        )}
      />
    </Screen>
  )
}

const styles = StyleSheet.create({
  wide: { alignSelf: 'stretch' },
  trouble: { paddingHorizontal: 16, paddingVertical: 12, gap: 8 },
})
