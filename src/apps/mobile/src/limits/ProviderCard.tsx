/*
 * Draws one provider as a card that goes down from accounts to groups to single windows. The
 * section arrives already sorted and judged; the clock, the pinned key and `select` are handed
 * down unchanged, so all rows reckon with the same moment. An account leads with its tightest live
 * window or the reason for having none, while each window below tells its own freshness. A press
 * on a pin goes out through `select`, and the card changes once the new key comes back as
 * `pinnedKey`.
 */
import type { QuotaGroup } from '@corvane/core/quota/groups'
import { LOW_PERCENT, poolPercent, quotaFresh, windowEnded } from '@corvane/core/quota/pools'
import type { QuotaPool } from '@corvane/core/quota/snapshot'
import { quotaLastLeft, quotaLeft, quotaPace, quotaPoolName, quotaReset } from '@corvane/core/quota/words'
import { StyleSheet, View } from 'react-native'
import { Card } from '../controls/cards/cardParts'
import { Press } from '../controls/Press'
import { Caption, Heading, Hint, Txt } from '../controls/Txt'
import { useTheme } from '../theme/useTheme'
import type { AccountLimits, ProviderSection } from './sections'
import type { CapacityView } from './useCapacity'

/**
 * Taken from the hook's own result, so a change of type there shows up here at compile time.
 */
type Shared = Pick<CapacityView, 'now' | 'pinnedKey' | 'select'>

export function ProviderCard({ section, ...shared }: Shared & { section: ProviderSection }) {
  const theme = useTheme()
  return (
    <Card name={section.label}>
      <Heading>{section.label}</Heading>
      {section.accounts.map((account) => (
        <View key={account.connectionId} style={[styles.account, { borderTopColor: theme.border }]}>
          <Hint>{account.label}</Hint>
          <Standing account={account} now={shared.now} />
          {account.groups.map((group) => (
            <Group key={group.key} group={group} named={account.groups.length > 1} {...shared} />
          ))}
        </View>
      ))}
    </Card>
  )
}

/** The account's tightest window, or why there is none. */
function Standing({ account: { live, state, why }, now }: { account: AccountLimits; now: number }) {
  // The colour is decided on the unrounded percent, while the words come from the pool's own
  // amount and unit.
  if (live) {
    return (
      <>
        <Txt font="mono" size={22} color={live.percent <= LOW_PERCENT ? 'warn' : 'ink'}>
          {quotaLeft(live.pool, live.pool.available)}
        </Txt>
        <Hint>{`${quotaPoolName(live.pool)} · ${quotaReset(live.pool.resetsAt, now)}`}</Hint>
      </>
    )
  }
  // With no live window the state's word takes the big line, and "no reading" serves when it has
  // none. The word is also compared as it stands: if "sign in" were worded differently where the
  // state is made, the hint about the computer would disappear.
  return (
    <>
      <Txt font="semibold" size={18} color={state.attention ? 'warn' : 'ink'}>
        {state.word ?? 'no reading'}
      </Txt>
      {why && <Hint>{why}</Hint>}
      {state.word === 'sign in' && (
        <Hint>The sign-in happens on the computer; this phone only reads the result.</Hint>
      )}
    </>
  )
}

/**
 * The group's name is drawn only when the account has several groups to tell apart, but it is the
 * accessible label in either case.
 */
function Group({ group, named, now, pinnedKey, select }: Shared & { group: QuotaGroup; named: boolean }) {
  const theme = useTheme()
  // Just the key is compared, so a pin outlives a new reading as long as its group comes back
  // under the same key.
  const isPinned = group.key === pinnedKey
  return (
    <View
      role="group"
      aria-label={group.label}
      style={[styles.group, { borderLeftColor: isPinned ? theme.accent : theme.border }]}
    >
      {named && (
        <Txt font="semibold" size={13}>
          {group.label}
        </Txt>
      )}
      {group.pools.map((pool, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a pool's id need not be unique, and a row holds no state
        <Pool key={index} pool={pool} now={now} />
      ))}
      <Press selected={isPinned} onPress={() => select(group.key)} style={styles.pin}>
        <Txt font="semibold" size={13} color="accentText">
          {isPinned ? '✓ In header' : 'Pin to header'}
        </Txt>
      </Press>
    </View>
  )
}

function poolWords(pool: QuotaPool, now: number): string {
  // A fresh pool tells what is left now, and a stale one what was left when last known. If neither
  // yields any words, the line says whether the window has ended or a reading is simply lacking.
  const left = quotaFresh(pool, now) ? quotaLeft(pool, pool.available) : quotaLastLeft(pool, now)
  if (left) return `${left} · ${quotaReset(pool.resetsAt, now)}`
  return windowEnded(pool, now) ? 'window ended · awaiting the next reading' : 'no fresh reading'
}

function Pool({ pool, now }: { pool: QuotaPool; now: number }) {
  const theme = useTheme()
  const name = quotaPoolName(pool)
  // Null leaves out the bar alone; the line of words above it still shows. A value of 20.9 draws a
  // bar 20.9% wide and is announced as 20.
  const percent = poolPercent(pool, now)
  const pace = quotaPace(pool, now)
  // A missing `held` counts as 0, which hides its line. For the unit "percent", 5 reads as "5
  // percentage points held locally"; other units are shown by their own name.
  const { held = 0, unit } = pool
  return (
    <View style={styles.pool}>
      <Hint size={12.5} line={18}>{`${name} · ${poolWords(pool, now)}`}</Hint>
      {percent !== null && (
        <View
          accessible
          role="progressbar"
          aria-label={`${name} left`}
          aria-valuemin={0}
          aria-valuemax={100}
          // Android takes whole numbers only.
          aria-valuenow={Math.floor(percent)}
          style={[styles.track, { backgroundColor: theme.border }]}
        >
          <View
            style={[
              styles.fill,
              { width: `${percent}%`, backgroundColor: percent <= LOW_PERCENT ? theme.warn : theme.accent },
            ]}
          />
        </View>
      )}
      {pace && <Caption color="ink2">{pace}</Caption>}
      {held > 0 && (
        <Caption color="ink2">{`${held} ${unit === 'percent' ? 'percentage points' : unit} held locally`}</Caption>
      )}
    </View>
  )
}

/**
 * The pin's top margin of -10 takes back the group's gap of 10, since its height of 44 already
 * leaves room around the small text. The track hides its overflow so that the fill stays within
 * the rounded ends.
 */
const styles = StyleSheet.create({
  account: { borderTopWidth: StyleSheet.hairlineWidth, paddingTop: 12, gap: 4 },
  group: { borderLeftWidth: 2, paddingLeft: 12, marginTop: 10, gap: 10 },
  pool: { gap: 5 },
  track: { height: 5, borderRadius: 3, overflow: 'hidden' },
  fill: { height: '100%', borderRadius: 3 },
  pin: { minHeight: 44, marginTop: -10, justifyContent: 'center' },
})
