/*
 * Sends the block requests of a workspace to a runner and completes the answers, so that lists or
 * flags missing from them read as empty or false. The paths come from `door`, and all calls share
 * one peer, whose refusals become a `Refusal` with a readable message. The answer of `wrap` alone
 * is handed on without a reader.
 */
import type { Transport } from '../bridge'
import { encoded } from '../http'
import { type Fields, fieldsOf } from '../json'
import { runnerStatus } from '../machines/runnerPeers'
import { peer } from '../peer'
import { asSent, block, filled, isTrue, maybe, number, or, rows } from '../read'
import { Refusal } from '../refusal'

const NO_SHELF = 'this runner has no block shelf door yet: update the desktop app'

const entries = rows(asSent<unknown>)
const shelf = block({ entries, issues: entries })
const drafts = block({ drafts: entries, counts: fieldsOf, truncated: isTrue, issues: entries })
/**
 * A missing `error` stays absent, so its presence tells a failed run from one without outputs.
 */
const run = block({ outputs: fieldsOf, error: maybe(filled), cached: isTrue, durationMs: or(number, 0) })
const verified = block({ blocks: entries, issues: entries })
/**
 * A verdict counts as verified only if the answer says so; the fields not named here are kept.
 */
const verdict = block({ verified: isTrue, issues: entries, tests: entries }, { keepRest: true })
const verifiedRun = block({ outputs: fieldsOf }, { keepRest: true })

/** A client of the blocks that a runner finds, wraps, verifies and runs in its workspaces. */
export function blockShelfSource(base: string, token = '', transport?: Transport) {
  const runner = peer({
    base,
    token,
    transport,
    // The runner's own words come first, such as "no_workspace". A 404 without any is taken for a
    // runner that lacks these paths.
    refused: (answer) =>
      new Refusal(answer.said || (answer.status === 404 ? NO_SHELF : runnerStatus(answer)), answer),
  })
  const door = (ws: string, rest: string, q = '') =>
    encoded`/workspaces/${ws}/blocks` + rest + (q && encoded`?q=${q}`)

  return {
    shelf: (ws: string, q = '') => runner.json('GET', door(ws, '/shelf', q), { read: shelf }),
    // A limit of 0 becomes null and is not sent. The search goes in `query` with the other
    // filters, not through `door`, which would write a query of its own.
    drafts: (ws: string, { q, status, limit }: { q?: string; status?: string; limit?: number } = {}) =>
      runner.json('GET', door(ws, '/drafts'), { query: { q, status, limit: limit || null }, read: drafts }),
    wrap: (ws: string, definition: unknown) =>
      runner.json('POST', door(ws, '/wrap'), { body: { definition } }),
    run: (ws: string, entrypoint: string, inputs: Fields) =>
      runner.json('POST', door(ws, '/run'), { body: { entrypoint, inputs }, read: run }),
    verified: (ws: string, q = '') => runner.json('GET', door(ws, '/verified', q), { read: verified }),
    verify: (ws: string, request: object) =>
      runner.json('POST', door(ws, '/loop/verify'), { body: request, read: verdict }),
    runVerified: (ws: string, name: string, inputs: Fields) =>
      runner.json('POST', door(ws, '/loop/run'), { body: { name, inputs }, read: verifiedRun }),
  }
}
