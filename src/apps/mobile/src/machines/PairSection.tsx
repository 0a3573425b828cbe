/*
 * Offers a one-time pairing code together with the command that the new machine has to run.
 * PairSection passes the caller's mutation on to PairOrder and supplies what to draw for a failure
 * and for an offer. PairCard turns the offer into install targets, lets the person pick one, and
 * copies either its command or the bare code.
 */
import type { PairOffer } from '@corvane/core/machines/nodes'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { Button } from '../controls/Button'
import { Chip } from '../controls/Chip'
import { Copyable, Note, pairStyles } from '../controls/cards/cardParts'
import { Hint } from '../controls/Txt'
import type { usePairNode } from '../data/portQueries'
import { copyText } from '../platform/clipboard'
import { COPY } from './devicesCopy'
import { errorText, installTargets } from './devicesModel'
import { CodeCard, PairOrder } from './pairCards'

/** The first step of pairing a new machine: a one-time code, and the line to run there. */
export const PairSection = ({ pair }: { pair: ReturnType<typeof usePairNode> }) => (
  <PairOrder
    pair={pair}
    title={COPY.pair}
    how={COPY.pairHow}
    order={pair.isPending ? COPY.gettingLine : COPY.getLine}
    failure={(error) => <Note tone="warn">{errorText(error)}</Note>}
  >
    {(offer) => <PairCard offer={offer} />}
  </PairOrder>
)

/**
 * Holds the outcome of the latest try only: what was copied, or that copying was refused. It is
 * null until the first try ends.
 */
type Copied = 'line' | 'code' | 'refused' | null

/** A pairing offer, to be carried to the new machine. */
export function PairCard({ offer }: { offer: PairOffer }) {
  const targets = installTargets(offer)
  // The initial value is read on the first render only, so a later offer keeps the earlier choice.
  // The fallback id merely gives the state a string when there are no targets.
  const [chosenId, setChosenId] = useState(targets[0]?.id ?? 'unix')
  const [copied, setCopied] = useState<Copied>(null)
  // If a new offer has no target with the chosen id, its first target is shown instead. Only an
  // offer without targets leaves this undefined.
  const shown = targets.find(({ id }) => id === chosenId) ?? targets[0]
  // This return has to stay below the hooks above, since React needs them to run in the same order
  // on each render.
  if (!shown) {
    return <Note tone="warn">{COPY.noLine}</Note>
  }

  // Success is reported only after the clipboard has taken the text. A failure is caught here and
  // replaces an earlier success, which is why the buttons can drop the promise.
  const copy = async (what: 'line' | 'code', text: string) => {
    try {
      await copyText(text)
      setCopied(what)
    } catch {
      setCopied('refused')
    }
  }

  return (
    <CodeCard title={COPY.code} expiresAt={offer.expiresAt} left={COPY.minutes}>
      {offer.space && <Hint>{COPY.willJoin(offer.space.name)}</Hint>}
      {targets.length > 1 ? (
        <View style={styles.line}>
          {targets.map(({ id, label }) => (
            <Chip key={id} label={label} selected={id === shown.id} onPress={() => setChosenId(id)} />
          ))}
        </View>
      ) : (
        <Hint>{COPY.runOn(shown.label)}</Hint>
      )}
      <Copyable>{shown.command}</Copyable>
      <View style={pairStyles.line}>
        <Button
          variant="primary"
          icon="attach"
          label={COPY.copyLine}
          style={pairStyles.button}
          onPress={() => void copy('line', shown.command)}
        />
        <Button
          variant="ghost"
          icon="attach"
          label={COPY.copyCode}
          style={pairStyles.button}
          onPress={() => void copy('code', offer.pairCode)}
        />
      </View>
      {copied === 'refused' ? (
        <Hint role="status" color="warn">
          {COPY.refused}
        </Hint>
      ) : (
        copied && (
          <Hint role="status" color="pos">
            {COPY.copied(copied)}
          </Hint>
        )
      )}
      <Hint>{COPY.codeLife}</Hint>
    </CodeCard>
  )
}

const styles = StyleSheet.create({
  line: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 8 },
})
