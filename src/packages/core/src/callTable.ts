import type { Transport } from './bridge'
import { type FakeAnswer, fakePeer } from './fakePeer'

type Call = (transport: Transport) => Promise<unknown>

/** A call with the one request that it must make, and what it makes of the answer. */
export type CallRow = [
  line: string,
  call: Call,
  facts?: { sends?: unknown; answer?: FakeAnswer; gives?: unknown },
]

const ANY_BODY = { any: 'body' }

/**
 * For tests: one for each row. `line` is the method and the path below the base. A row without `sends` must send
 * no body, and one without `answer` and `gives` must hand on the body that it gets.
 */
export function testCalls(
  { base, token, cookies }: { base: string; token: string; cookies: boolean },
  rows: CallRow[],
): void {
  for (const [line, call, facts = {}] of rows) {
    test(line, async () => {
      const { transport, sent } = fakePeer(facts.answer ?? { body: ANY_BODY })
      expect(await call(transport)).toEqual('gives' in facts ? facts.gives : ANY_BODY)
      expect(sent.map((request) => request.line)).toEqual([line.replace(' ', ` ${base}`)])
      expect(sent[0]?.body).toEqual(facts.sends)
      expect(sent[0]?.headers.authorization).toBe(token ? `Bearer ${token}` : undefined)
      expect(sent[0]?.credentials).toBe(cookies ? 'include' : undefined)
    })
  }
}

/** An answer with the result that it gives, or with the message or the fields of the error that it fails with. */
export type OutcomeRow = [answer: FakeAnswer, outcome: { gives: unknown } | { fails: string | object }]

/** For tests: what one call makes of each of these answers. */
export function testOutcomes(title: string, call: Call, rows: OutcomeRow[]): void {
  test.each(rows)(`${title}: %j`, async (answer, outcome) => {
    const result = call(fakePeer(answer).transport)
    if ('gives' in outcome) return expect(await result).toEqual(outcome.gives)
    const { fails } = outcome
    await expect(result).rejects.toMatchObject(typeof fails === 'string' ? { message: fails } : fails)
  })
}
