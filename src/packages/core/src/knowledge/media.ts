import type { Transport } from '../bridge'
import { encoded } from '../http'
import { runnerPeer } from '../machines/runnerPeers'
import { asSent, field, fields, maybe, rows } from '../read'
import { stopwatch } from '../text/clock'

/** A duration of the media index in seconds, exact to the millisecond. */
export const mediaSeconds = (ns: number): number => Math.round(ns / 1_000_000) / 1000

/** A duration of the media index as a player shows it: "1:05", "1:02:05". */
export const mediaStamp = (ns: number): string => stopwatch(mediaSeconds(ns))

/** A client of the recordings and videos that a runner indexes. */
export function mediaSource(base: string, token = '', transport?: Transport) {
  const runner = runnerPeer(base, token, transport)
  return {
    plan: (path: string) => runner.json('GET', encoded`/media/plan?path=${path}`),
    index: (path: string) =>
      runner.json('POST', '/media/index', { body: { path }, read: field('index', maybe(asSent<unknown>)) }),
    list: () => runner.json('GET', '/media', { read: field('media', rows(fields)) }),
  }
}
