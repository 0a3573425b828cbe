/*
 * Puts a question to a command-line model on the person's computer and streams its words, thoughts
 * and tool calls into the reply. A probe comes first and either yields a talk to run or a reason
 * why not. The target decides what a failure means: "node" ends with an error, while "auto" hands
 * over to the cloud as long as the run has not spoken.
 */
import type { LinePiece } from '@corvane/core/agents/lineReader'
import { isAbort } from '@corvane/core/peer'
import type { ChatExecution } from '../../chatTarget/chatExecution'
import { DEMO_NODE_ID } from '../../data/demo/demoData'
import { getSelectedNodeId } from '../../data/nodeStore'
import { type ElementOf, withWords } from '../chatTurns'
import type { TextMessage } from '../turnText'
import { failure, type Question, type Reply, withToolsDone } from './reply'
import { type NotReady, probeSubscription } from './subscriptionProbe'
import type { SubscriptionTalk } from './subscriptionTalk'

const RECENT_MESSAGES = 6

/** A command-line tool takes one text, so the conversation is written out in it. */
export function buildInstruction(history: readonly TextMessage[], text: string, system: string): string {
  const recent = history
    .slice(-RECENT_MESSAGES)
    .map(({ role, content }) => `${role === 'user' ? 'Human' : 'BOKO'}: ${content}`)
  // An empty system text and an empty history leave falsy entries, which the filter drops, so the
  // text has no blank section and no heading without messages.
  return [
    system,
    recent.length > 0 && ['Recent conversation:', ...recent].join('\n'),
    `Human: ${text}`,
    'Answer as BOKO, briefly and in plain prose. No JSON, no preamble.',
  ]
    .filter(Boolean)
    .join('\n\n')
}

/**
 * Keyed by the reason type, so a new reason does not compile until it has a code here.
 */
const ERROR_CODES: Record<NotReady['reason'], string> = {
  work_machine: 'machine_is_work',
  no_machine: 'machine_none',
  offline: 'machine_offline',
  asleep: 'machine_asleep',
  no_workspace: 'machine_no_workspace',
  ambiguous_workspace: 'machine_ambiguous_workspace',
  no_cli: 'machine_model_unavailable',
}

const wakeOf = ({ canWake, nodeId }: NotReady) => (canWake && nodeId ? { wake: nodeId } : {})

/** Why the computer cannot answer, as the chat tells it. */
export function machineUnavailable(probe: NotReady | null): ElementOf<'error'> {
  if (!probe) return { k: 'error', message: 'machine_offline' }
  return { k: 'error', message: ERROR_CODES[probe.reason], ...wakeOf(probe) }
}

/** Answers on the person's computer. False when the cloud is to answer instead, which only "auto" allows. */
export async function computerLane(
  question: Question,
  execution: ChatExecution,
  reply: Reply,
): Promise<boolean> {
  const { target, nodeProvider, nodeModel, workspaceId } = execution
  const isStrict = target === 'node'
  // A machine fixed in the execution goes before the one selected in the app.
  const nodeId = execution.nodeId ?? getSelectedNodeId()
  // The service does not know the machine of the demo.
  const probe = await probeSubscription(nodeId === DEMO_NODE_ID ? null : nodeId, {
    ...(isStrict && { provider: nodeProvider, model: nodeModel }),
    workspaceId,
  }).catch(() => null)
  // True here means that nothing more is to be done; false would send a stopped question on to the
  // cloud.
  if (reply.signal.aborted) return true

  if (probe?.reason === 'ok') return talkOn(probe.talk, question, reply, isStrict)
  if (isStrict) reply.add(machineUnavailable(probe))
  else if (probe?.reason === 'asleep' || probe?.reason === 'offline') {
    reply.add({ k: 'route', message: `auto_machine_${probe.reason}`, ...wakeOf(probe) })
  }
  // In "auto" a machine that is asleep or offline leaves a route element, other reasons leave
  // nothing, and the cloud answers in both cases.
  return isStrict
}

async function talkOn(talk: SubscriptionTalk, question: Question, reply: Reply, isStrict: boolean) {
  // Set by the first delta that is not empty. From then on the question is not handed over, since
  // a second answer would follow words already shown.
  let hasAnswer = false
  const onDelta = (delta: string) => {
    hasAnswer ||= delta !== ''
    reply.say(delta)
  }
  const onEvent = ({ thinking, action }: LinePiece) => {
    if (thinking) reply.patch((elements) => withWords(elements, 'thinking', thinking))
    else if (action) {
      // A call of Read on a.ts gives "Read · a.ts", and one without a detail just "Read".
      const summary = [action.name, action.detail].filter(Boolean).join(' · ')
      reply.add({ k: 'tool', name: action.name, summary, done: false })
    }
  }
  try {
    const instruction = buildInstruction(question.history, question.content, question.system)
    await talk.run(instruction, onDelta, reply.signal, onEvent)
  } catch (error) {
    if (reply.signal.aborted || isAbort(error)) return true
    if (!hasAnswer && !isStrict) {
      // Removes the thoughts and tool calls of the failed run, so that the cloud starts with an
      // empty turn.
      reply.patch(() => [])
      return false
    }
    reply.add(failure(hasAnswer ? 'connection_lost' : 'machine_generation_failed'))
    return true
  }
  // Tool calls are added as not done, and all are marked together once the run has ended well.
  reply.patch(withToolsDone)
  if (!hasAnswer) reply.add(failure('no_answer'))
  reply.add({ k: 'via', label: talk.label })
  return true
}
