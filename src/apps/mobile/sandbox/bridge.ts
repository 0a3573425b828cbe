import type { FromPage, RelayRequest, RelayResponse, ToPage } from '@corvane/core/pocket/sandbox/protocol'

declare const ReactNativeWebView: { postMessage(text: string): void }

type HttpResult = Extract<ToPage, { type: 'http-result' }>

export const post = (message: FromPage): void => ReactNativeWebView.postMessage(JSON.stringify(message))

const waiting = new Map<string, (answer: HttpResult) => void>()

/** Has the app make one request of a git fetch. */
export function askApp(req: RelayRequest): Promise<RelayResponse> {
  // Random, because the answer to a request of the page before a restart may still arrive.
  const id = `h${crypto.getRandomValues(new Uint32Array(2)).join('-')}`
  return new Promise((resolve, reject) => {
    waiting.set(id, (answer) => ('res' in answer ? resolve(answer.res) : reject(new Error(answer.error))))
    post({ type: 'http', id, req })
  })
}

export function takeHttpResult(answer: HttpResult): void {
  waiting.get(answer.id)?.(answer)
  waiting.delete(answer.id)
}
