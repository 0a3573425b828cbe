/*
 * Asks for a role, a lifetime and a guest's name, creates a share of one live shell, and then
 * shows its link to copy or send. One mutation drives the sheet: without data it shows the form,
 * with an alert after a failure, and once data is there the link takes the form's place.
 */
import type { LiveShell } from '@corvane/core/terminals/liveShells'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { Button } from '../../controls/Button'
import { Copyable, pairStyles } from '../../controls/cards/cardParts'
import { Field } from '../../controls/inputs/Field'
import { Seg } from '../../controls/inputs/Seg'
import { BottomSheet } from '../../controls/sheets/BottomSheet'
import { Caption, Hint } from '../../controls/Txt'
import { useT } from '../../languages/useT'
import { copyText } from '../../platform/clipboard'
import { shareLink } from '../../platform/shareLink'
import { mayHaveArrived, sayFailure } from '../../service/failure'
import { useTyped } from '../../session/typed'
import { shellLine } from '../shortSid'
import { useCreateShare } from './shareQueries'
import { DEFAULT_SHARE_TTL_HOURS, SHARE_TTL_HOURS, type ShareRole } from './shares'

interface CreateShareSheetProps {
  /**
   * Goes out as deviceId, and the workspace below as workspaceId.
   */
  node: string
  workspace: string
  shell: LiveShell
  onClose: () => void
}

/**
 * For copying and sending, where a rejection is dropped: after a failed copy the button simply
 * keeps its first label.
 */
const ignore = () => {}

/** Makes a guest's link to one live shell, and hands it on. */
export function CreateShareSheet({ node, workspace, shell, onClose }: CreateShareSheetProps) {
  const t = useT()
  // While the request is pending the button is disabled, so a second press cannot create a second
  // share. After an error the form is still there with its choices.
  const create = useCreateShare()
  const [role, setRole] = useState<ShareRole>('watch')
  // The hours also choose the text of each option: 24 would be looked up as share.ttl24. A new
  // lifetime therefore needs a text under such a key.
  const [ttlHours, setTtlHours] = useState<number>(DEFAULT_SHARE_TTL_HOURS)
  // The key names node, workspace and shell, so a name typed for one shell does not turn up at
  // another. It is emptied only on success; a failed attempt leaves it in the field.
  const [guestLabel, setGuestLabel] = useTyped(`guest ${node} ${workspace} ${shell.sid}`, '')
  // Set once the copy has succeeded and not taken back while the sheet is mounted.
  const [isCopied, setIsCopied] = useState(false)

  // This return comes after all the hooks, which must run in the same order at every render. A new
  // hook belongs above it.
  if (create.data) {
    const { url } = create.data
    return (
      <BottomSheet title={t('share.linkReady')} onClose={onClose}>
        <Copyable>{url}</Copyable>
        <Hint color="ink1">{t('share.linkHint')}</Hint>
        <Hint>{t('share.byok')}</Hint>
        <View style={[pairStyles.line, styles.apart]}>
          <Button
            variant="ghost"
            icon={isCopied ? 'check' : 'attach'}
            label={t(isCopied ? 'share.copied' : 'share.copy')}
            onPress={() => void copyText(url).then(() => setIsCopied(true), ignore)}
            style={pairStyles.button}
          />
          <Button
            variant="primary"
            label={t('share.send')}
            onPress={() => void shareLink(url).catch(ignore)}
            style={pairStyles.button}
          />
        </View>
        <Button variant="ghost" label={t('share.done')} onPress={onClose} style={styles.wide} />
      </BottomSheet>
    )
  }

  const { sid, cmd } = shell
  return (
    <BottomSheet title={t('share.title')} onClose={onClose}>
      <Hint>{t('share.explain')}</Hint>
      <Caption font="mono">{shellLine(workspace, shell)}</Caption>
      <Label>{t('share.role')}</Label>
      <Seg
        fit
        options={[
          { value: 'watch', label: t('share.roleWatch') },
          { value: 'drive', label: t('share.roleDrive') },
        ]}
        value={role}
        onChange={setRole}
      />
      {role === 'drive' && <Hint>{t('share.roleDriveHint')}</Hint>}
      <Label>{t('share.expiry')}</Label>
      <Seg
        options={SHARE_TTL_HOURS.map((value) => ({ value, label: t(`share.ttl${value}`) }))}
        value={ttlHours}
        onChange={setTtlHours}
      />
      <Field
        value={guestLabel}
        onChangeText={setGuestLabel}
        placeholder={t('share.guestLabel')}
        style={styles.apart}
      />
      {create.isError && (
        <Hint role="alert" color="neg">
          {mayHaveArrived(create.error)
            ? t('share.noAnswer')
            : sayFailure(create.error, t, 'share.failed', 'session share')}
        </Hint>
      )}
      <View style={[pairStyles.line, styles.apart]}>
        <Button variant="ghost" label={t('sess.cancel')} onPress={onClose} style={pairStyles.button} />
        <Button
          variant="primary"
          label={t(create.isPending ? 'share.creating' : 'share.create')}
          disabled={create.isPending}
          onPress={() =>
            create.mutate(
              { deviceId: node, workspaceId: workspace, sid, cmd, role, ttlHours, guestLabel },
              { onSuccess: () => setGuestLabel('') },
            )
          }
          style={pairStyles.button}
        />
      </View>
    </BottomSheet>
  )
}

/**
 * Its negative bottom margin pulls the text closer to the control it names than to the one before.
 */
const Label = ({ children }: { children: string }) => (
  <Caption font="medium" size={12.5} color="ink2" style={styles.label}>
    {children}
  </Caption>
)

const styles = StyleSheet.create({
  label: { marginTop: 6, marginBottom: -4, marginLeft: 2 },
  apart: { marginTop: 6 },
  wide: { alignSelf: 'stretch' },
})
