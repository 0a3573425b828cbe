import { isFromGateway } from '@corvane/core/approvals/asks'
import { router } from 'expo-router'
import { StyleSheet } from 'react-native'
import { alpha } from '../../controls/colour'
import { Field } from '../../controls/inputs/Field'
import { Press } from '../../controls/Press'
import { Hint, Txt } from '../../controls/Txt'
import { useT } from '../../languages/useT'
import { openOutside } from '../../platform/links'
import { useTheme } from '../../theme/useTheme'
import type { Ask, AskVerdict } from '../asks'
import {
  approveRule,
  commentOnly,
  gatewayVerbKey,
  readGatewayAction,
  type StepTarget,
  stepTarget,
  visibleWords,
  WORDS_MAX,
  withWords,
  wordsAnswer,
} from '../gatewayAction'
import { useWords } from '../useWords'
import { ActionFacts } from './ActionFacts'
import { Answer, Answers, ApprovalFrame } from './cardPieces'

interface AskCardProps {
  ask: Ask
  onVerdict: (verdict: AskVerdict) => void
  busy?: boolean
  /** A link pointed to this card. */
  spotlight?: boolean
  /** The short form, which never approves a guarded action. */
  compact?: boolean
  /** Opens the full card. */
  onReview?: () => void
  /** The person begins to write an answer. */
  onWrite?: () => void
}

/** A question of an agent, a gateway action, or a step that only the person can do. */
export function AskCard({ ask, onVerdict, busy, spotlight, compact, onReview, onWrite }: AskCardProps) {
  const t = useT()
  const [words, setWords] = useWords(ask.id)
  const { step, origin } = ask
  const action = step ? null : readGatewayAction(ask.body)
  const fromGateway = isFromGateway(ask)
  const { canApprove, expectedDigest } = approveRule(ask, compact)
  // The answers to a step always stand below it.
  const isCut = compact && !canApprove && !step
  const from = fromGateway ? '' : [origin?.host, origin?.session].filter(Boolean).join(' · ')
  const options = step || !canApprove ? [] : [...new Set(ask.options)]

  const give = (verdict: AskVerdict) => onVerdict(withWords(verdict, words))
  const approve = (choice?: string) =>
    give({
      approved: true,
      ...(choice !== undefined && { choice }),
      ...(expectedDigest && { expectedDigest }),
    })

  return (
    <ApprovalFrame
      kicker={t(step ? 'ht.stepKicker' : action ? gatewayVerbKey(action) : 'ht.who.agent')}
      aside={
        from ? (
          <Txt font="mono" size={11} color="ink3" numberOfLines={1} style={styles.from}>
            {from}
          </Txt>
        ) : null
      }
      subject={ask.subject}
      compact={isCut}
      spotlight={spotlight}
    >
      {action ? (
        <ActionFacts action={action} fromGateway={fromGateway} compact={isCut} />
      ) : ask.body ? (
        <Hint color="ink1" numberOfLines={isCut ? 3 : undefined}>
          {visibleWords(ask.body)}
        </Hint>
      ) : null}
      {step && <Hint>{t(`ht.stepWhy.${step.gate}`)}</Hint>}
      {options.length > 0 && (
        <Answers>
          {options.map((option) => (
            <Option key={option} label={option} disabled={busy} onPress={() => approve(option)} />
          ))}
        </Answers>
      )}
      <Field
        multiline
        short
        value={words}
        onChangeText={setWords}
        onFocus={onWrite}
        maxLength={WORDS_MAX}
        placeholder={t(commentOnly(ask) ? 'ht.askCommentPh' : 'ht.askWordsPh')}
      />
      {step ? (
        <StepAnswers step={step} busy={busy} give={give} />
      ) : (
        <Answers>
          <Answer
            label={t(action ? 'ht.deny' : 'ht.askNo')}
            disabled={busy}
            onPress={() => give({ approved: false })}
          />
          {canApprove ? (
            <Answer
              primary
              label={t(wordsAnswer(ask, words) && !expectedDigest ? 'ht.askSend' : 'ht.approve')}
              disabled={busy}
              onPress={() => approve()}
            />
          ) : (
            onReview && <Answer primary label={t('ht.reviewFull')} disabled={busy} onPress={onReview} />
          )}
        </Answers>
      )}
    </ApprovalFrame>
  )
}

function openStep(target: StepTarget): void {
  if (target.kind === 'route') router.navigate(target.path)
  else openOutside(target.url).catch(() => undefined)
}

interface StepAnswersProps {
  step: NonNullable<Ask['step']>
  busy?: boolean
  give: (verdict: AskVerdict) => void
}

function StepAnswers({ step, busy, give }: StepAnswersProps) {
  const t = useT()
  const target = stepTarget(step.href)
  return (
    <Answers>
      {target && (
        <Answer
          // The end of a host tells to whom it belongs, so it must not be cut off.
          wraps={target.kind === 'url'}
          label={target.kind === 'url' ? `${t('ht.stepOpen')} ${target.host}` : t('ht.stepOpen')}
          disabled={busy}
          onPress={() => openStep(target)}
        />
      )}
      <Answer
        primary
        label={t('ht.stepDone')}
        disabled={busy}
        onPress={() => give({ approved: true, resolution: 'done' })}
      />
      {step.delegable && (
        <Answer
          label={t('ht.stepDelegate')}
          disabled={busy}
          onPress={() => give({ approved: true, resolution: 'delegated' })}
        />
      )}
      <Answer label={t('ht.stepCant')} disabled={busy} onPress={() => give({ approved: false })} />
    </Answers>
  )
}

/** A chip that wraps: a tap answers with it, so all of it must be readable. */
function Option({ label, disabled, onPress }: { label: string; disabled?: boolean; onPress: () => void }) {
  const theme = useTheme()
  return (
    <Press
      disabled={disabled}
      onPress={onPress}
      style={({ pressed, hovered }) => [
        styles.option,
        {
          borderColor: alpha(theme.accent, 0.45),
          backgroundColor: alpha(theme.accent, pressed ? 0.26 : hovered ? 0.18 : 0.1),
          opacity: disabled ? 0.5 : 1,
        },
      ]}
    >
      <Txt font="medium" size={13.5} line={19} color="accentText">
        {visibleWords(label)}
      </Txt>
    </Press>
  )
}

const styles = StyleSheet.create({
  from: { flex: 1, textAlign: 'right' },
  option: { maxWidth: '100%', paddingVertical: 10, paddingHorizontal: 14, borderWidth: 1, borderRadius: 20 },
})
