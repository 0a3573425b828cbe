/*
 * Shows the outcome of a proposal from top to bottom: the verdict with its faults, the steps of
 * the plan, then the agent's reasons. The last two sections are left out when they have no
 * content. `Fault` is also used by the screen around it for a run that failed.
 */
import { StyleSheet, View } from 'react-native'
import { GroupName } from '../../controls/cards/cardParts'
import { alpha } from '../../controls/colour'
import { Appear } from '../../controls/motion/Appear'
import { Txt } from '../../controls/Txt'
import { useT } from '../../languages/useT'
import { useTheme } from '../../theme/useTheme'
import type { PlanStep, ProposeResult } from './runPropose'

export const Fault = ({ text }: { text: string }) => (
  <Txt selectable font="mono" size={12.5} line={19} color="neg">
    {text}
  </Txt>
)

/**
 * Any blade other than `pure` gets the negative colour, an empty one too. The remark on the right
 * joins its parts with dots, as in `effect · gate · ask`, and drops the gate for a step that is
 * not gated.
 */
export function StepRow({ block, blade, decision, gated }: PlanStep) {
  const theme = useTheme()
  return (
    <View style={styles.step}>
      <View style={[styles.dot, { backgroundColor: blade === 'pure' ? theme.pos : theme.neg }]} />
      <Txt font="mono" size={12.5} numberOfLines={1} style={styles.block}>
        {block}
      </Txt>
      <Txt font="mono" size={11} color="ink3">
        {`${blade}${gated ? ' · gate' : ''} · ${decision}`}
      </Txt>
    </View>
  )
}

/** The runner's verdict on a proposal, its plan, and the agent's reasons. */
export function ProposalView({ result: { verdict, rationale } }: { result: ProposeResult }) {
  const t = useT()
  const theme = useTheme()
  const tint = verdict.ok ? theme.pos : theme.neg
  // The error may repeat one of the issues. The set shows such a text once, and keeps the texts
  // unique, as they serve as React keys below.
  const faults = new Set([...verdict.issues, ...(verdict.error ? [verdict.error] : [])])
  // A verdict may come without a plan; the empty list then hides the whole section.
  const steps = verdict.plan?.steps ?? []
  return (
    <Appear style={styles.proposal}>
      <View
        role="status"
        aria-live="polite"
        collapsable={false}
        style={[styles.verdict, { backgroundColor: alpha(tint, 0.1), borderColor: alpha(tint, 0.4) }]}
      >
        <Txt font="semibold" size={15}>
          {t(verdict.ok ? 'rlm.ok' : 'rlm.issues')}
        </Txt>
        {[...faults].map((fault) => (
          <Fault key={fault} text={fault} />
        ))}
      </View>
      {steps.length > 0 && (
        <View style={styles.section}>
          <GroupName>{t('rlm.steps')}</GroupName>
          {steps.map((step, at) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a plan never changes, and may name a block twice
            <StepRow key={at} {...step} />
          ))}
        </View>
      )}
      {rationale ? (
        <View style={styles.section}>
          <GroupName>{t('rlm.rationale')}</GroupName>
          <Txt selectable line={21} color="ink1">
            {rationale}
          </Txt>
        </View>
      ) : null}
    </Appear>
  )
}

/**
 * `block` takes the free width, so a long name is cut before the remark beside it.
 */
const styles = StyleSheet.create({
  proposal: { marginTop: 8, gap: 22 },
  verdict: { padding: 14, gap: 8, borderWidth: 1, borderRadius: 14 },
  section: { gap: 10 },
  step: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  dot: { width: 8, height: 8, borderRadius: 4 },
  block: { flex: 1 },
})
