/*
 * Reads a runner's report on unpushed work, for the whole runner or for one workspace, and asks
 * the runner to save a single copy. The calls share `watch`, which sets up the connection and the
 * wording of failures, and differ in path, time limit and reader. A runner that lacks or has
 * switched off the watch gives a report with `enabled: false`, not an error, so callers must look
 * at that flag.
 */
import type { Transport } from '../../bridge'
import { fieldsOf } from '../../json'
import { type Answer, peer } from '../../peer'
import { field } from '../../read'
import { Refusal } from '../../refusal'
import { doorOf } from '../workspaces'
import { unpushedCopy, unpushedOff, unpushedReport } from './copies'

export const UNPUSHED_OFF_REASON = 'this runner does not watch unpushed work yet'
export const UNPUSHED_READ_TIMEOUT_MS = 30_000
export const UNPUSHED_PUSH_TIMEOUT_MS = 100_000

/**
 * Also serves as `unreadable`, so a 200 whose body does not fit the reader fails with 'the runner
 * answered 200'.
 */
function refused(answer: Answer): Refusal {
  const said = answer.said === 'push_failed' ? 'the runner could not save this copy' : answer.said
  return new Refusal(said || `the runner answered ${answer.status}`, answer)
}

/**
 * `limitMs` only words the timeout message here; the limit itself is passed to `json`. Both must
 * get the same number, or the message tells a wrong time.
 */
const watch = (base: string, token: string, limitMs: number, transport?: Transport) =>
  peer({
    base,
    token,
    transport,
    credentials: 'include',
    refused,
    unreadable: refused,
    // Only a timeout gets its own sentence, 30_000 giving '30 seconds'; other causes pass through
    // unchanged.
    unreachable: (cause) =>
      fieldsOf(cause).message === 'connection_timeout'
        ? new Error(`the runner did not answer in ${Math.round(limitMs / 1000)} seconds`)
        : cause,
  })

const off = ({ message }: Answer) => unpushedOff(message || UNPUSHED_OFF_REASON)

const fetchReport = (base: string, token: string, path: string, transport?: Transport) =>
  watch(base, token, UNPUSHED_READ_TIMEOUT_MS, transport).json('GET', path, {
    limitMs: UNPUSHED_READ_TIMEOUT_MS,
    read: unpushedReport,
    on: { 404: off, 503: off },
  })

export const fetchUnpushed = (base: string, token: string, transport?: Transport) =>
  fetchReport(base, token, '/unpushed', transport)

export const fetchWorkspaceUnpushed = (base: string, token: string, id: string, transport?: Transport) =>
  fetchReport(base, token, doorOf(id, '/unpushed'), transport)

/** Saves one copy now, and gives it as it is afterwards. */
export const postUnpushedPush = (
  base: string,
  token: string,
  path: string,
  transport?: Transport,
  limitMs = UNPUSHED_PUSH_TIMEOUT_MS,
) =>
  watch(base, token, limitMs, transport).json('POST', '/unpushed/push', {
    limitMs,
    body: { path },
    read: field('copy', unpushedCopy),
  })
