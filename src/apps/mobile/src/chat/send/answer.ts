/*
 * Leads a question through the lanes until one settles it. The phone and computer lanes return
 * true when nothing more is to be tried and false to pass the question on, and the cloud comes
 * last. All of them write into the same `Reply`, whose signal is checked after waits so that a
 * stopped question starts no further lane. Passages from the library join the system text once,
 * before any model is asked, so each lane works with the same question.
 */
import { autoPrefersComputer, getChatExecution } from '../../chatTarget/chatExecution'
import { parseLocalIntent } from '../../knowledge/intents'
import { useKnowledge } from '../../knowledge/knowledgeStore'
import { fitHits, sourceRefs, withKnowledge } from '../../knowledge/prompt'
import type { KnowledgeHit } from '../../knowledge/records'
import { searchKnowledge } from '../../knowledge/search'
import { localLLMDownloaded, localLLMReady } from '../../models/localLLM'
import { turnIsEmpty } from '../chatTurns'
import { cloudLane } from './cloudLane'
import { computerLane } from './computerLane'
import { answerOnPhone, phoneLane, phoneModelSettled } from './phoneLane'
import { runLocalTool } from './phoneTools'
import { failure, type Question, type Reply } from './reply'

/**
 * Tries the places that can answer, in their order: a tool of the phone, the phone's model, the person's computer
 * and the cloud. Never rejects: every outcome is written into the reply.
 */
export async function answer(asked: Question, reply: Reply): Promise<void> {
  const { signal } = reply
  const execution = getChatExecution()
  const { target } = execution
  const isText = asked.images.length === 0
  const triesPhone =
    isText && (target === 'phone' || (target === 'auto' && !autoPrefersComputer(asked.content)))
  let question = asked
  let passages: KnowledgeHit[] = []

  try {
    if (triesPhone) await phoneModelSettled(signal)
    if (signal.aborted) return
    // A note or a library search needs no model, so the target "phone" allows it without one. In
    // "auto" a ready model is required, or the message goes on to the other lanes.
    const intent = triesPhone && (target === 'phone' || localLLMReady()) && parseLocalIntent(asked.content)
    if (intent) return await runLocalTool(intent, reply.patch)

    const library = useKnowledge.getState()
    if (isText && library.useKnowledge && library.docs.length > 0) {
      passages = fitHits(await searchKnowledge(asked.content, 4))
      if (signal.aborted) return
      question = { ...asked, system: withKnowledge(asked.system, passages) }
    }

    if (triesPhone && localLLMReady() && (await phoneLane(question, execution, reply))) return
    // Reached only without a ready model, because `phoneLane` never returns false for this target.
    if (target === 'phone') return reply.add(failure('phone_model_unavailable'))
    if (isText && target !== 'cloud' && (await computerLane(question, execution, reply))) return
    await cloudLane(question, execution, reply)
  } catch {
    if (signal.aborted) return
    // The phone's model stands in only for the cloud, so only where the cloud was to answer.
    const hasSpare = isText && (target === 'auto' || target === 'cloud') && localLLMDownloaded()
    // `answerOnPhone` clears the turn before it writes, so it may run only while the turn is still
    // empty.
    const isAnswered = hasSpare && turnIsEmpty(reply.elements()) && (await answerOnPhone(question, reply))
    if (!isAnswered) reply.add(failure('no_answer'))
  } finally {
    const hasText = reply.elements().some((one) => one.k === 'text' && one.h.trim())
    // Sources are named only under an answer with text; a turn that holds just an error gets none.
    if (hasText && passages.length > 0) reply.end({ k: 'sources', items: sourceRefs(passages) })
    else reply.end()
  }
}
