import { timeOfDay } from '@corvane/core/text/clock'
import { StyleSheet, View } from 'react-native'
import { Card, GroupName } from '../controls/cards/cardParts'
import { Small } from '../controls/cards/Small'
import { alpha } from '../controls/colour'
import { EmptyState, Loading } from '../controls/Loaded'
import { Appear } from '../controls/motion/Appear'
import { Hint, Txt } from '../controls/Txt'
import { useT } from '../languages/useT'
import { Buddy } from '../mascot/Buddy'
import { useTheme } from '../theme/useTheme'
import { useApprovalMemory } from './approvalMemory'
import { SmallCaps } from './cards/cardPieces'
import { visibleWords } from './gatewayAction'
import type { Blade } from './useBlade'
import type { QueuedVerdict } from './verdictQueue'

export const SectionCap = ({ text }: { text: string }) => (
  <View style={styles.caption}>
    <GroupName>{text}</GroupName>
  </View>
)

/** A verdict that waits for the network, and can be taken back until it is being sent. */
export function QueuedRow({ entry: { key, subject, verdict } }: { entry: QueuedVerdict }) {
  const t = useT()
  const theme = useTheme()
  const isSending = useApprovalMemory(({ sending }) => sending === key)
  const words = visibleWords(subject)
  return (
    <View
      role="group"
      aria-label={words}
      testID="approvals-queued"
      style={[styles.queued, { borderColor: theme.borderStrong }]}
    >
      <View style={styles.fill}>
        <SmallCaps color={verdict.approved ? 'pos' : 'neg'}>
          {t(verdict.approved ? 'ht.qApprove' : 'ht.qDeny')}
        </SmallCaps>
        <Txt line={20} color="ink1" numberOfLines={2}>
          {words}
        </Txt>
      </View>
      <Small
        label={t(isSending ? 'thr.sending' : 'ht.cancelQueued')}
        disabled={isSending}
        onPress={() => useApprovalMemory.getState().cancel(key)}
      />
    </View>
  )
}

export function OfflinePanel({ staleAt }: { staleAt: number | null }) {
  const t = useT()
  const { warn } = useTheme()
  return (
    <View
      role="status"
      aria-live="polite"
      collapsable={false}
      testID="approvals-offline"
      style={[styles.offline, { backgroundColor: alpha(warn, 0.1), borderColor: alpha(warn, 0.35) }]}
    >
      <Txt font="semibold">{t('ht.offlineTitle')}</Txt>
      <Hint size={12.5} line={18} color="ink1">
        {staleAt === null ? t('ht.offlineNoSync') : t('ht.offlineBody', { time: timeOfDay(staleAt) })}
      </Hint>
    </View>
  )
}

export function NoLaneCard() {
  const t = useT()
  return (
    <Card>
      <Txt font="semibold">{t('ht.noLane')}</Txt>
      <Hint>{t('ht.noLaneSub')}</Hint>
    </Card>
  )
}

/** Stands in the middle of the screen in place of the list. */
export function NothingToAnswer({
  loading,
  offline,
  asksFailed,
}: Pick<Blade, 'loading' | 'offline' | 'asksFailed'>) {
  const t = useT()
  const { warn } = useTheme()
  if (offline) return null
  return (
    <View style={styles.centre}>
      {loading ? (
        <Loading text={t('sess.loading')} />
      ) : asksFailed ? (
        <EmptyState
          icon="bell"
          tone="warn"
          title={t('ht.asksSilent')}
          style={[styles.silent, { borderColor: alpha(warn, 0.35) }]}
        />
      ) : (
        <Appear style={styles.clear}>
          <Buddy state="win" mood="win" size={120} halo />
          <Txt font="medium" size={16} color="ink1" align="center">
            {t('ht.emptySay')}
          </Txt>
        </Appear>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  caption: { paddingTop: 8, paddingHorizontal: 2 },
  queued: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingVertical: 10,
    paddingHorizontal: 16,
    borderWidth: 1,
    borderStyle: 'dashed',
    borderRadius: 16,
  },
  offline: {
    marginHorizontal: 16,
    marginTop: 10,
    marginBottom: 4,
    padding: 12,
    gap: 3,
    borderWidth: 1,
    borderRadius: 14,
  },
  centre: { flex: 1, alignItems: 'center', justifyContent: 'center', padding: 24, overflow: 'hidden' },
  silent: { borderWidth: 1, borderRadius: 18 },
  clear: { alignItems: 'center', gap: 28 },
})
