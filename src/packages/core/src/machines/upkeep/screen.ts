/*
 * Fetches a still picture of a machine's screen, asks the machine for leave to share it, and keeps
 * the list of live screen addresses. The picture and the request for leave travel through the
 * machine's proxy, while the live screen calls go to the service at `origin` itself. They share
 * `screenPeer`, whose default refusal is the live screen one; the two machine calls replace it
 * with their own class so that callers can tell the failures apart.
 */
import type { Transport } from '../../bridge'
import { fileAddress } from '../../fileAddress'
import { encoded } from '../../http'
import { type Answer, peer } from '../../peer'
import { asSent, block, either, flag, isTrue, number, or, record, rows, text } from '../../read'
import { Refusal, refusalCode } from '../../refusal'
import { nodeProxyURL } from '../nodes'

/**
 * `code` must follow the spread, or the answer's own value would win over the derived one. A bare
 * 502 gives the code 'http_502' and the message 'That machine answered 502'.
 */
class ScreenDoorRefusal extends Refusal {
  constructor(answer: Answer, who = 'That machine') {
    super(answer.message || `${who} answered ${answer.status}`, {
      ...answer,
      code: refusalCode(answer),
    })
  }
}

export class ScreenRefused extends ScreenDoorRefusal {
  override name = 'ScreenRefused'
}

export class GrantsAskRefused extends ScreenDoorRefusal {
  override name = 'GrantsAskRefused'
}

export class LiveScreenRefused extends ScreenDoorRefusal {
  override name = 'LiveScreenRefused'
}

const screenPeer = (base: string, token: string, transport?: Transport) =>
  peer({
    base,
    token,
    transport,
    credentials: 'include',
    lenient: true,
    refused: (answer) => new LiveScreenRefused(answer, 'The live screen door'),
  })

/** A still picture of a machine's screen. Whoever has shown it revokes its object address. */
export async function askScreenFrame(origin: string, id: string, token = '', transport?: Transport) {
  // Uses `send` because the body is a picture and has to be taken as a blob, not read as JSON.
  const response = await screenPeer(nodeProxyURL(origin, id), token, transport).send('GET', '/screen/frame', {
    refused: (answer) => new ScreenRefused(answer),
  })
  const picture = await response.blob()
  return { url: await fileAddress(picture), bytes: picture.size }
}

/**
 * Has a default for each field, so a body that is no object reads as not asked, not recent and 0.
 * `retry_in` may come as a number or as text.
 */
const grants = block({ asked: isTrue, recent: isTrue, retry_in: or(either(number, text), 0) })

/** Has the machine ask whoever sits at it for the system's leave to share its screen. */
export async function askMachineGrants(
  origin: string,
  id: string,
  need: unknown,
  token = '',
  transport?: Transport,
) {
  const machine = screenPeer(nodeProxyURL(origin, id), token, transport)
  const { asked, recent, retry_in } = await machine.json('POST', '/screen/grants/ask', {
    body: { need },
    read: grants,
    refused: (answer) => new GrantsAskRefused(answer),
  })
  // '30' becomes 30, and text that is no number becomes NaN and then 0, so `retryIn` is never NaN.
  return { asked, recent, retryIn: Number(retry_in) || 0 }
}

/**
 * An entry that lacks its id or address is dropped without failing the list. `ready` counts as
 * true unless the service says otherwise.
 */
const liveScreens = block({
  screens: rows(record({ nodeId: text, url: text }, { keepRest: true })),
  ready: or(flag, true),
})

/**
 * The id is encoded as one segment: 'a/b' gives `/api/nodes/a%2Fb/live-screen`.
 */
const liveScreenOf = (id: string) => encoded`/api/nodes/${id}/live-screen`

export const listLiveScreens = (origin: string, token = '', transport?: Transport) =>
  screenPeer(origin, token, transport).json('GET', '/api/nodes/live-screens', { read: liveScreens })

export const saveLiveScreen = (origin: string, id: string, url: string, token = '', transport?: Transport) =>
  screenPeer(origin, token, transport).json('PUT', liveScreenOf(id), {
    body: { url },
    read: or(asSent<unknown>, null),
  })

/**
 * `tell` is used since no body is read; the call resolves to undefined.
 */
export const forgetLiveScreen = (origin: string, id: string, token = '', transport?: Transport) =>
  screenPeer(origin, token, transport).tell('DELETE', liveScreenOf(id))
