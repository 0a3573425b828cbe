/*
 * Lists the shares as cards and runs the owner's actions on them. A press on a card comes back
 * with the share's id, starts a mutation, and passes its promise to follow, which turns a
 * rejection into a note on that card. Audit and revoke go through sheets instead, each opened by a
 * piece of state here.
 */
import { useState } from 'react'
import { GroupName } from '../../controls/cards/cardParts'
import { ConfirmSheet } from '../../controls/sheets/ConfirmSheet'
import type { StringKey } from '../../languages/strings'
import { useT } from '../../languages/useT'
import { logFailure } from '../../service/failure'
import { AuditSheet } from './AuditSheet'
import { ShareCard } from './ShareCard'
import { useRenewShare, useRevokeShare, useShareDrive } from './shareQueries'
import { DEFAULT_SHARE_TTL_HOURS, type DriveDecision, type SessionShare } from './shares'

/** What could not be done with a share. */
interface Problem {
  id: string
  /**
   * Held as a key and translated on render. Together with the id it also identifies the note, so a
   * card has at most one note per key, and approve, deny and renew share one.
   */
  text: StringKey
}

/** The guests' links, with the owner's controls. */
export function SharedSection({ shares }: { shares: readonly SessionShare[] }) {
  const t = useT()
  // Three separate mutations, so that control can be taken back while a renewal or a revoke is
  // still pending.
  const drive = useShareDrive()
  const renew = useRenewShare()
  const revoke = useRevokeShare()
  // Keeps the share as it was when pressed; the sheet gets this object, not the refreshed one from
  // the list.
  const [audited, setAudited] = useState<SessionShare | null>(null)
  const [revokingId, setRevokingId] = useState<string | null>(null)
  const [problems, setProblems] = useState<readonly Problem[]>([])
  // Has to stay below the hooks: returning earlier would change how many of them run between an
  // empty and a filled list.
  if (!shares.length) return null

  /** A failure stays on its card until the same action is tried again: the guest may still be in the shell. */
  const follow = (id: string, action: Promise<unknown>, text: StringKey) => {
    // Drops only the note of this action on this share. It runs at the start and again before a
    // note is added, each time on the latest state, because several actions may be under way and a
    // repeated failure must not be listed twice.
    const others = (shown: readonly Problem[]) => shown.filter((one) => one.id !== id || one.text !== text)
    setProblems(others)
    action.catch((failure) => {
      logFailure('session share', failure)
      setProblems((shown) => [...others(shown), { id, text }])
    })
  }
  const decide = (id: string, decision: DriveDecision) =>
    follow(
      id,
      drive.mutateAsync({ id, decision }),
      decision === 'revoke' ? 'share.takeBackFailed' : 'share.actionFailed',
    )
  const renewFor = (id: string) =>
    follow(id, renew.mutateAsync({ id, ttlHours: DEFAULT_SHARE_TTL_HOURS }), 'share.actionFailed')
  // The sheet closes without waiting for the answer, so a failed revoke is told on the card.
  const confirmRevoke = (id: string) => {
    follow(id, revoke.mutateAsync(id), 'share.revokeFailed')
    setRevokingId(null)
  }

  // One pending mutation makes every card busy, but takingBack looks only at the drive decision
  // last sent: a pending approval leaves the take-back button enabled. Both sheets also check that
  // their share is still listed, and so vanish when it does.
  return (
    <>
      <GroupName>{t('share.section')}</GroupName>
      {shares.map((share) => (
        <ShareCard
          key={share.id}
          share={share}
          busy={drive.isPending || renew.isPending || revoke.isPending}
          takingBack={drive.isPending && drive.variables.decision === 'revoke'}
          problems={problems.filter(({ id }) => id === share.id).map(({ text }) => t(text))}
          onDrive={(decision) => decide(share.id, decision)}
          onAudit={() => setAudited(share)}
          onRenew={() => renewFor(share.id)}
          onRevoke={() => setRevokingId(share.id)}
        />
      ))}
      {audited && shares.some(({ id }) => id === audited.id) && (
        <AuditSheet share={audited} onClose={() => setAudited(null)} />
      )}
      {revokingId && shares.some(({ id }) => id === revokingId) && (
        <ConfirmSheet
          title={t('share.revoke')}
          text={t('share.revokeConfirm')}
          tone="neg"
          confirmLabel={t('share.revoke')}
          onConfirm={() => confirmRevoke(revokingId)}
          onClose={() => setRevokingId(null)}
        />
      )}
    </>
  )
}
