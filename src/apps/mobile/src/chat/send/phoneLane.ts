import type { ChatExecution } from '../../chatTarget/chatExecution'
import { getDataPort } from '../../data/port/currentPort'
import { localCompletion, localLLMModel, localLLMStore } from '../../models/localLLM'
import { withDeadline } from '../../service/deadline'
import { searchContext, sourceFooter, webSearchQuery } from '../webSearch'
import { fitContext } from './fitContext'
import { failure, type Question, type Reply } from './reply'

const SETTLE_LIMIT_MS = 3000
const NEW_TOKENS = 384

const PHONE_NOTE =
  'You are running locally on the phone without tools. Never claim that you changed files or ran a task.'
const NO_WEB_NOTE =
  'The human requested live web search, but search is unavailable. Say clearly that you could not check the internet; do not invent current facts.'
const CLOUD_DOWN_NOTE =
  'You are running locally on the phone without tools, because the cloud is out of reach. Never claim that you changed files or ran a task.'

const isBusy = () => ['checking', 'loading', 'generating'].includes(localLLMStore.getState().phase)

/** Waits a little while the phone's model is still being looked up or loaded, or ends an interrupted answer. */
export function phoneModelSettled(signal: AbortSignal): Promise<void> | undefined {
  if (!isBusy() || signal.aborted) return
  return new Promise((resolve) => {
    const end = () => {
      clearTimeout(timer)
      unsubscribe()
      signal.removeEventListener('abort', end)
      resolve()
    }
    const timer = setTimeout(end, SETTLE_LIMIT_MS)
    const unsubscribe = localLLMStore.subscribe(() => {
      if (!isBusy()) end()
    })
    signal.addEventListener('abort', end)
  })
}

/** Lets the model write into the reply, and tells whether it said anything and whether it failed. */
async function complete({ system, history, content }: Question, note: string, reply: Reply, spare = false) {
  const messages = fitContext(
    { role: 'system', content: system ? `${system}\n${note}` : note },
    history,
    { role: 'user', content },
    localLLMModel().nCtx - NEW_TOKENS,
  )
  let hasText = false
  const say = (delta: string) => {
    hasText ||= delta.trim() !== ''
    if (delta) reply.say(delta)
  }
  try {
    const text = await localCompletion(messages, say, reply.signal, { spare })
    if (!hasText) say(text)
    return { hasText, hasFailed: false }
  } catch {
    return { hasText, hasFailed: true }
  }
}

/** Answers with the phone's model. False when it failed before its first word and the next lane may try. */
export async function phoneLane(
  question: Question,
  { target, onlineSearch }: ChatExecution,
  reply: Reply,
): Promise<boolean> {
  const query = onlineSearch ? webSearchQuery(question.content) : null
  const result = query ? await withDeadline(() => getDataPort().search.web(query)).catch(() => null) : null
  if (reply.signal.aborted) return true
  const found = result?.results.length ? result : null

  const web = found ? `\n\n${searchContext(found)}` : query ? `\n${NO_WEB_NOTE}` : ''
  const { hasText, hasFailed } = await complete(question, PHONE_NOTE + web, reply)
  if (reply.signal.aborted) return true
  if (hasFailed) {
    if (!hasText && target !== 'phone') return false
    reply.add(failure('local_generation_failed'))
    return true
  }

  if (!hasText) reply.add(failure('no_answer'))
  else if (found) reply.say(sourceFooter(found))
  if (found) reply.add({ k: 'via', label: `${found.provider} search · local model` })
  else if (query) reply.add({ k: 'via', label: 'web unavailable · stayed local' })
  const model = localLLMModel().label.replace('Qwen 2.5 ', 'Qwen ')
  reply.add({ k: 'via', label: result ? `${model} · phone` : `${model} · phone · offline-ready` })
  return true
}

/** Answers in place of a cloud that is out of reach, also with a model that is not switched on for the chat. */
export async function answerOnPhone(question: Question, reply: Reply): Promise<boolean> {
  reply.patch(() => [])
  const { hasText, hasFailed } = await complete(question, CLOUD_DOWN_NOTE, reply, true)
  if (hasFailed || !hasText) {
    reply.patch(() => [])
    return false
  }
  reply.add(
    { k: 'route', message: 'cloud_down_phone_answered' },
    { k: 'via', label: `${localLLMModel().label} · phone` },
  )
  return true
}
