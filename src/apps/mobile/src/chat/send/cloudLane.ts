import type { ChatExecution } from '../../chatTarget/chatExecution'
import { getDataPort } from '../../data/port/currentPort'
import type { ChatStreamRequest } from '../../data/port/dataPort'
import { localLLMDownloaded } from '../../models/localLLM'
import { userContent } from '../attachments'
import { applyEvent, type TurnElement, turnIsEmpty } from '../chatTurns'
import { cloudFailureWantsLocal, isLostConnection } from '../lanes'
import { answerOnPhone } from './phoneLane'
import { failure, type Question, type Reply } from './reply'

/** The rich kinds of events that the chat can show. */
const ACCEPTS = ['suggest', 'choices', 'run', 'artifact', 'validation']

/** What comes before an answer. All else, such as a document, stays when the connection breaks off behind it. */
const NO_ANSWER: TurnElement['k'][] = ['thinking', 'tool', 'route', 'error']

/** Answers with the cloud assistant, or with the phone's model when the cloud is out of reach. */
export async function cloudLane(
  question: Question,
  { cloudModel }: ChatExecution,
  reply: Reply,
): Promise<void> {
  const { system, history, content, images } = question
  const { signal } = reply
  const request: ChatStreamRequest = {
    ...(system && { system }),
    messages: [...history, { role: 'user', content: userContent(content, images) }],
    model: cloudModel,
    accepts: ACCEPTS,
  }
  const hasAnswer = () =>
    reply.elements().some((one) => (one.k === 'text' ? one.h !== '' : !NO_ANSWER.includes(one.k)))
  for await (const event of getDataPort().chat.stream(request, { signal })) {
    if (signal.aborted) break
    if (
      event.type === 'error' &&
      !hasAnswer() &&
      images.length === 0 &&
      cloudFailureWantsLocal(event.message)
    ) {
      if (!localLLMDownloaded()) reply.add({ k: 'route', message: 'cloud_down_get_model' })
      else if (await answerOnPhone(question, reply)) return
    }
    if (event.type === 'error' && hasAnswer() && isLostConnection(event.message)) {
      reply.add(failure('connection_lost'))
    } else reply.patch((elements) => applyEvent(elements, event))
  }
  if (!turnIsEmpty(reply.elements())) return
  if (signal.aborted) reply.withdraw()
  else reply.add(failure('no_answer'))
}
