/*
 * Lays out what the hook read from the selected machine: a card for each provider, then the
 * recorded conditions, then the latest reservations. The hook gives the data, the failure, the pin
 * and one `now`, and that same `now` goes to each row, so that all of them judge expiry by the
 * same moment. Hints stand in for whatever is lacking: the sign-in, the machine, the first reading
 * or an account. Refreshing and pinning go back through the hook, so the header chip follows them
 * too.
 */
import { quotaConditionScenario, timeOf } from '@corvane/core/quota/pools'
import type { QuotaCondition, QuotaReservation } from '@corvane/core/quota/snapshot'
import { StyleSheet, View } from 'react-native'
import { Button } from '../controls/Button'
import { Screen } from '../controls/frame/Screen'
import { Loaded } from '../controls/Loaded'
import { Caption, Heading, Hint, Txt } from '../controls/Txt'
import { useNodes } from '../data/portQueries'
import { qk } from '../data/queryKeys'
import { steady } from '../data/standingFailure'
import { useT } from '../languages/useT'
import { sayFailure } from '../service/failure'
import { ProviderCard } from './ProviderCard'
import { providerSections } from './sections'
import { useCapacity } from './useCapacity'

/**
 * Counted from the end of the list, where the newest reservations are expected.
 */
const RESERVATIONS_SHOWN = 20

/** What each AI account on the selected machine has left. */
export function LimitsScreen() {
  const t = useT()
  // While `error` is set, `data` is null, so the failure line does not stand above numbers from an
  // older reading.
  const { data, error, isFetching, refetch, groups, pinnedKey, select, now, node, isSignedIn } = useCapacity()
  // This listing matters while there is no machine to read: its own query then tells what is going
  // on in place of the reading.
  const listing = useNodes()
  // With `||` an empty name falls back too, which `??` would let through into the sentences below.
  const computer = node?.name || 'your computer'
  const sections = providerSections(data, groups, now, computer)
  // Without a reading both lists become empty, and their sections show the hints for an empty
  // list.
  const conditions = data?.conditions ?? []
  // Of 30 reservations `slice` keeps indexes 10 to 29, and the reversal puts 29 on top; a list of
  // 20 or fewer stays whole. `reverse` works in place, so it must follow `slice`, whose copy
  // protects the snapshot that other readers share.
  const reservations = (data?.reservations ?? []).slice(-RESERVATIONS_SHOWN).reverse()

  return (
    <Screen title="AI limits" subtitle={node ? node.name || node.id : 'Select a computer'}>
      <Screen.Scroll gutter={18} bottom={48}>
        <Hint>
          What each account has left, after local reservations. Pin one window to keep it in your header.
        </Hint>
        <Button
          variant="ghost"
          icon="refresh"
          label={isFetching ? 'Reading…' : 'Refresh'}
          disabled={!isSignedIn || !node || isFetching}
          onPress={refetch}
          style={styles.refresh}
        />
        {!isSignedIn && <Hint>Sign in to read limits from your computer.</Hint>}
        {isSignedIn && node && !data && !error && <Hint>Waiting for a fresh reading…</Hint>}
        {!node && (
          <Loaded
            query={steady(qk.nodes, listing)}
            empty={<Hint>Connect a computer to see its provider limits.</Hint>}
          />
        )}
        {error && (
          <Hint role="alert" color="warn">
            {sayFailure(error, t, 'limits.readFailed', 'limits')}
          </Hint>
        )}
        {data && sections.length === 0 && (
          <Hint>{`No AI account is signed in or saved on ${computer}. Sign in there, then refresh.`}</Hint>
        )}
        {sections.map((section) => (
          <ProviderCard
            key={section.base}
            section={section}
            now={now}
            pinnedKey={pinnedKey}
            select={select}
          />
        ))}

        <Heading style={styles.heading}>Boosts & discounts</Heading>
        {conditions.length === 0 && (
          <Hint>
            No terms recorded. Add a dated scenario in desktop AI limits to compare boosts and price
            discounts.
          </Hint>
        )}
        {conditions.map((condition, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a condition has no id, and a row holds no state
          <Condition key={index} condition={condition} now={now} />
        ))}

        <Heading style={styles.heading}>Reservations</Heading>
        {reservations.length === 0 && <Hint>No local reservations.</Hint>}
        {reservations.map((reservation, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a request's id may be missing or repeated, and a row holds no state
          <Reservation key={index} reservation={reservation} now={now} />
        ))}

        <Caption line={18} style={styles.heading}>
          Hourly, 5-hour, daily, weekly and monthly windows show up once the provider reports them, and a
          reset only after a fresh reading. The boosts of a scenario do not change the reported percentage.
          Reservations only coordinate the agents on the computer: they hold nothing at the provider.
        </Caption>
      </Screen.Scroll>
    </Screen>
  )
}

/**
 * An unreadable time is caught here because `toLocaleString` does not throw for an invalid date:
 * it would put "Invalid Date" on the screen. A readable one follows the locale and time zone of
 * the phone.
 */
const localTime = (iso: string) =>
  Number.isNaN(timeOf(iso)) ? 'not reported' : new Date(iso).toLocaleString()

/**
 * One recorded boost or discount, with its scenario worked out for `now`. The limit line and the
 * cost line are independent, and each is left out when its result is null; a result of 0 still
 * shows.
 */
function Condition({ condition, now }: { condition: QuotaCondition; now: number }) {
  const { state, limit, cost } = quotaConditionScenario(condition, now)
  // Twelve significant digits remove the noise of binary fractions from the limit:
  // 0.30000000000000004 becomes "0.300000000000", and `Number` then drops the padding, which
  // leaves 0.3.
  return (
    <View style={styles.entry}>
      <Txt font="semibold">{`${condition.label} · ${state}`}</Txt>
      <Hint>{`${condition.connectionId} · ${condition.poolId}`}</Hint>
      <Hint>{`Limit ×${condition.limitMultiplier} · price −${condition.discountPercent}% · user estimate`}</Hint>
      <Hint>{`${localTime(condition.startsAt)} → ${localTime(condition.endsAt)}`}</Hint>
      {limit !== null && (
        <Hint>{`Scenario limit: ${Number(limit.toPrecision(12))} ${condition.limitUnit}`}</Hint>
      )}
      {cost !== null && (
        <Hint>{`Scenario cost: ${cost.toLocaleString(undefined, { maximumFractionDigits: 2 })} ${condition.currency}`}</Hint>
      )}
      <Hint selectable>{`Source: ${condition.sourceUrl}`}</Hint>
    </View>
  )
}

function Reservation({ reservation, now }: { reservation: QuotaReservation; now: number }) {
  const { taskId, state, model, expiresAt } = reservation
  // The word "expired" is worked out on the phone: a held lease that ends at or before `now`
  // changes as the clock ticks, without waiting for another reading. Other states keep their own
  // word. An unreadable end gives NaN, the comparison is false, and "held" stays.
  return (
    <View style={styles.entry}>
      <Txt font="semibold">{`${taskId} · ${state === 'held' && timeOf(expiresAt) <= now ? 'expired' : state}`}</Txt>
      <Hint>{`${model} · lease ends ${localTime(expiresAt)}`}</Hint>
    </View>
  )
}

/**
 * The side margins of -10 cancel the button's padding of 10, so its label lines up with the text
 * around it while the button keeps its height of 44.
 */
const styles = StyleSheet.create({
  refresh: { height: 44, paddingHorizontal: 10, marginHorizontal: -10, marginVertical: -4 },
  heading: { marginTop: 12 },
  entry: { gap: 2 },
})
