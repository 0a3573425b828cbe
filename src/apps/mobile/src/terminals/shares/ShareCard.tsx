/*
 * Draws one share as a card: a pressable heading with a dot and a summary line, the controls that
 * fit the share's present state, any failure notes, and a closing row of buttons. What the guest
 * is doing is worked out on each render by liveAccess and isDriven, so the card keeps no copy of
 * it that could go stale. Presses leave only through the callbacks, and SharedSection sends the
 * requests and hands back busy, takingBack and problems.
 */
import { StyleSheet, View } from 'react-native'
import { Button } from '../../controls/Button'
import { Card, Note } from '../../controls/cards/cardParts'
import { Small } from '../../controls/cards/Small'
import { Press } from '../../controls/Press'
import { Caption, Hint, Txt } from '../../controls/Txt'
import { useClock } from '../../controls/useClock'
import { type Translate, useT } from '../../languages/useT'
import { useTheme } from '../../theme/useTheme'
import { shortSid } from '../shortSid'
import { type DriveDecision, guestName, isDriven, liveAccess, type SessionShare, timeLeft } from './shares'

/**
 * Maps the units that timeLeft returns to string keys. `as const` keeps the keys as literals, and
 * a unit without an entry here fails type checking where describeShare looks it up.
 */
const UNIT_KEYS = { min: 'conn.min', h: 'share.hours', d: 'share.days' } as const

/**
 * An unopened link is reported as pending before its connections are looked at. After that a null
 * from liveAccess, meaning no connections, reads as away.
 */
function statusKey(share: SessionShare) {
  if (share.state === 'pending') return 'share.pending'
  const access = liveAccess(share)
  return access === 'drive' ? 'share.driving' : access === 'watch' ? 'share.watching' : 'share.away'
}

/**
 * Joins the parts with dots: a drive share of workspace w running shell, with 90 minutes to go,
 * ends in "1 h left", because timeLeft rounds down. Once the time has passed timeLeft gives null,
 * and filter(Boolean) drops that part instead of leaving a dangling separator.
 */
function describeShare(share: SessionShare, t: Translate, now: number): string {
  const left = timeLeft(share.expiresAt, now)
  return [
    t(share.role === 'drive' ? 'share.roleDriveShort' : 'share.roleWatchShort'),
    `${share.workspaceId} · ${share.cmd}`,
    t(statusKey(share)),
    left && `${left.n} ${t(UNIT_KEYS[left.unit])} ${t('share.left')}`,
  ]
    .filter(Boolean)
    .join(' · ')
}

interface ShareCardProps {
  share: SessionShare
  /** Any action on any share is under way. */
  busy: boolean
  /** Control is being taken back; nothing else keeps the person from it. */
  takingBack: boolean
  /** What could not be done with this share. */
  problems: readonly string[]
  /**
   * Carries all three decisions. Here 'revoke' ends the guest's control and leaves the link in
   * place; ending the link is onRevoke.
   */
  onDrive: (decision: DriveDecision) => void
  onAudit: () => void
  onRenew: () => void
  onRevoke: () => void
}

/** One guest's link, and what its owner can do about it. */
export function ShareCard(props: ShareCardProps) {
  const { share, busy, takingBack, problems, onDrive, onAudit, onRenew, onRevoke } = props
  const t = useT()
  const theme = useTheme()
  // timeLeft counts in whole minutes at its finest, so 30 seconds is half of the smallest step the
  // summary can show.
  const now = useClock(30_000)
  const access = liveAccess(share)
  // Only 'requested' is compared directly. The take-back button asks isDriven, which also looks at
  // the connections, so both blocks can show at once when a request is open while some connection
  // already drives.
  const { driveState } = share
  // guestName returns an empty string when there is no name, email or label; `||` then falls
  // through to the command and the first eight characters of the shell's id.
  const title = guestName(share) || `${share.cmd} · ${shortSid(share.sid)}`
  return (
    <Card name={title} edge={driveState === 'requested' ? theme.warn : undefined}>
      <Press onPress={onAudit} hitSlop={8} style={({ pressed }) => [styles.head, pressed && styles.pressed]}>
        <View style={[styles.dot, { backgroundColor: access ? theme.pos : theme.ink3 }]} />
        <View style={styles.fill}>
          <Txt numberOfLines={1} font="semibold" size={14.5} line={20}>
            {title}
          </Txt>
          <Caption line={18}>{describeShare(share, t, now)}</Caption>
        </View>
      </Press>
      {driveState === 'requested' && (
        <View style={styles.request}>
          <Hint role="status" font="medium" color="warn" style={styles.wish}>
            {t('share.wantsDrive')}
          </Hint>
          <View style={styles.answers}>
            <Button
              variant="ghost"
              label={t('share.deny')}
              disabled={busy}
              onPress={() => onDrive('deny')}
              style={styles.answer}
            />
            <Button
              variant="primary"
              label={t('share.approve')}
              disabled={busy}
              onPress={() => onDrive('approve')}
              style={styles.answer}
            />
          </View>
        </View>
      )}
      {isDriven(share) && (
        <Button
          variant="primary"
          tone="neg"
          label={t('share.takeBack')}
          disabled={takingBack}
          onPress={() => onDrive('revoke')}
          style={[styles.answer, styles.wide]}
        />
      )}
      {problems.map((problem) => (
        <Note key={problem} tone="neg">
          {problem}
        </Note>
      ))}
      <View style={styles.actions}>
        <Small label={t('share.audit')} onPress={onAudit} />
        <Small label={t('share.renew')} disabled={busy} onPress={onRenew} />
        <Small label={t('share.revoke')} disabled={busy} onPress={onRevoke} />
      </View>
    </Card>
  )
}

/**
 * `answer` sizes the approve and deny buttons as well as the take-back one, which adds `wide` to
 * fill the row. The auto margin in `answers` keeps the pair at the right edge even when the row
 * wraps.
 */
const styles = StyleSheet.create({
  head: { flexDirection: 'row', gap: 10 },
  pressed: { opacity: 0.7 },
  dot: { width: 8, height: 8, borderRadius: 4, marginTop: 6 },
  fill: { flex: 1, gap: 2 },
  request: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 8 },
  wish: { flexGrow: 1 },
  answers: { marginLeft: 'auto', flexDirection: 'row', gap: 6 },
  answer: { height: 42, paddingHorizontal: 14 },
  wide: { alignSelf: 'stretch' },
  actions: { flexDirection: 'row', flexWrap: 'wrap', gap: 6 },
})
