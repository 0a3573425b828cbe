/*
 * Asks a runner for its lane table and turns a failed or unusable answer into a refusal. The
 * absence on the refusal tells callers whether there is no runner, no configuration or no usable
 * reply, and its message gives the detail.
 */
import { failureText } from '../failureText'
import { configuredRunner, excerpt, type RunnerOptions } from '../machines/configuredRunner'
import { type NodeLanes, nodeLanes } from '../machines/nodes'
import { readAnswer } from '../peer'
import { Refusal, type RefusalFacts } from '../refusal'

export const LANES_TIMEOUT_MS = 2000

/**
 * The keys are the absences a refusal can carry.
 */
const ABSENCES = {
  no_runner: 'no runner is connected, so no lane table can be read',
  unconfigured: 'this runner has no lanes configured',
  unreachable: 'the runner did not answer — it may be off',
}

export class LanesUnavailable extends Refusal {
  override name = 'LanesUnavailable'
  constructor(
    readonly absence: keyof typeof ABSENCES,
    readonly detail?: string,
    answer?: RefusalFacts,
  ) {
    // An empty detail falls back to the standard text as well, not only a missing one.
    super(detail || ABSENCES[absence], answer)
  }
}

/** Reads a runner's lane table. The time limit counts until the answer begins. */
export async function fetchLaneTable(options: RunnerOptions = {}): Promise<NodeLanes> {
  const response = await configuredRunner(options, LanesUnavailable).send('GET', '/lanes', {
    accept: 'any',
    limitMs: options.timeoutMs ?? LANES_TIMEOUT_MS,
    signal: options.signal,
  })
  // A body that breaks off while it is read ends as unreachable, not as a bare error.
  const answer = await readAnswer(response).catch((cause) => {
    throw new LanesUnavailable('unreachable', failureText(cause))
  })
  if (!answer.ok) {
    // Either sign is enough: a 503 with any code, or the code lanes_unconfigured with another
    // status such as 400.
    throw answer.status === 503 || answer.code === 'lanes_unconfigured'
      ? new LanesUnavailable('unconfigured', answer.message || excerpt(answer.text) || undefined, answer)
      : new LanesUnavailable('unreachable', `${answer.status} ${answer.statusText}`, answer)
  }
  const table = nodeLanes(answer.json)
  // The name comes after the spread, so it replaces the one the runner sent.
  if (table?.lanes.length) return { ...table, name: 'this runner' }
  const { lanes } = answer.body
  // An empty list is a proper answer from a runner without lanes.
  throw Array.isArray(lanes) && lanes.length === 0
    ? new LanesUnavailable('unconfigured', undefined, answer)
    : new LanesUnavailable('unreachable', 'the runner answered something that is not a lane table', answer)
}
