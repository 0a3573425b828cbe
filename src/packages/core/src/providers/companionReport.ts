/*
 * Fetches a report for the savers and tokens clients, which do the parsing, and turns a refusal
 * into an error with a readable message.
 */
import type { Transport } from '../bridge'
import { baseOf, type Query } from '../http'
import { isManagedRunner } from '../machines/companion'
import { isDoorMissing, RunnerDoorMissingError } from '../machines/runnerErrors'
import { peer } from '../peer'
import { Refusal } from '../refusal'

const TITLES = { savers: 'Savers', tokens: 'Tokens' }

/** Reads one of the companion's reports, unparsed beyond its JSON. A failure of the transport is passed on. */
export async function companionReport(
  report: keyof typeof TITLES,
  base: string,
  token: string,
  query: Query,
  transport?: Transport,
): Promise<unknown> {
  // Comes before the request, so that the token is not sent to any other host.
  if (!isManagedRunner(baseOf(base))) {
    throw new Error(`${TITLES[report]} must be read from a loopback runner or a Corvane node proxy`)
  }
  return peer({ base, token, transport, credentials: 'include', lenient: true }).json(
    'GET',
    `/companion/${report}`,
    {
      query,
      // A 404 with the error 'no_project' says just that; a 500 without words becomes 'Companion
      // returned 500'.
      refused: (answer) =>
        isDoorMissing(answer)
          ? new RunnerDoorMissingError(`companion ${report}`, answer)
          : new Refusal(answer.said || `Companion returned ${answer.status}`, answer),
    },
  )
}
