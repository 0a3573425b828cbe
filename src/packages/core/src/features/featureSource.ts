/*
 * Asks one runner for the feature trees of its workspaces, has them built or changed by
 * declarations, and starts or polls the index behind them. The paths come from `door`; calls that
 * answer with a tree go through `tree`, and the index calls through `index`. A refusal rejects the
 * tree and drift calls, while the index calls turn it into an idle status.
 */
import type { Transport } from '../bridge'
import { encoded } from '../http'
import { runnerPeer } from '../machines/runnerPeers'
import { asSent, field, filled, number, or, type Read, record, rows } from '../read'
import { type FeatureTree, featureTree } from './featureTree'

/**
 * The phase is the one field without a fallback: an answer that lacks it cannot be read, and
 * `index` then reports idle.
 */
const indexStatus = record({ phase: filled, parts: or(number, 0), named: or(number, 0) }, { keepRest: true })
export type FeatureIndexStatus = Read<typeof indexStatus>

const treeOrEmpty = (answer: unknown): FeatureTree => featureTree(answer) ?? { version: 1, features: [] }

/** A client of the feature indexes that one machine's runner keeps of its workspaces. */
export function featureSource(base: string, token = '', transport?: Transport) {
  const runner = runnerPeer(base, token, transport)
  // `rest` is added after the encoding, so its slashes and "?" stay as written; it must not carry
  // outside text.
  const door = (ws: string, rest = '') => encoded`/workspaces/${ws}/features` + rest
  const tree = (method: string, path: string, body?: object) =>
    runner.json(method, path, { body, read: treeOrEmpty })
  /** Never fails: an index that cannot be asked counts as idle. */
  const index = (method: string, ws: string): Promise<FeatureIndexStatus> =>
    runner
      .json(method, door(ws, '/index'), { read: indexStatus })
      .catch(() => ({ phase: 'idle', parts: 0, named: 0 }))

  return {
    features: (ws: string) => tree('GET', door(ws)),
    buildFeatures: (ws: string) => tree('POST', door(ws)),
    /** Finds the features without naming them. */
    surveyFeatures: (ws: string) => tree('POST', door(ws, '?name=0')),
    startIndex: (ws: string) => index('POST', ws),
    indexStatus: (ws: string) => index('GET', ws),
    featureDrift: (ws: string) =>
      runner.json('GET', door(ws, '/drift'), { read: field('drift', rows(asSent<unknown>)) }),
    declareFeature: (ws: string, declaration: object) => tree('POST', door(ws, '/declare'), declaration),
    undeclareFeature: (ws: string, id: string) => tree('DELETE', door(ws, '/declare'), { id }),
  }
}
