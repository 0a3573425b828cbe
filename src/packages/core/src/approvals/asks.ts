import type { Fields } from '../json'
import {
  fields,
  filled,
  flag,
  list,
  maybe,
  number,
  oneOf,
  or,
  type Read,
  readJson,
  record,
  text,
} from '../read'

export const askRecord = record(
  {
    id: filled,
    /** The question in one line. */
    subject: or(text, ''),
    body: maybe(text),
    /** Answers to choose from. */
    options: maybe(list(text)),
    /** Something that only the person can do. */
    step: maybe(
      record({
        href: or(text, ''),
        gate: or(oneOf('consent', 'identity', 'payment', 'other'), 'other'),
        delegable: maybe(flag),
      }),
    ),
    /** Something to read in full before answering. */
    review: maybe(record({ href: or(text, ''), what: maybe(text) })),
    origin: maybe(record({ host: maybe(text), session: maybe(text), cwd: maybe(text) })),
    /** Comes with a guarded action; an approval must carry its digest back. */
    humanLoop: maybe(record({ payloadDigest: maybe(text), state: maybe(text) }, { keepRest: true })),
    /** Without one the ask is open. */
    status: maybe(text),
    createdAt: or(number, 0),
    approved: maybe(flag),
    revokedAt: maybe(number),
    consumedAt: maybe(number),
  },
  { keepRest: true },
)

/** A question that an agent, a machine or the gateway puts to the person. */
export type Ask = Read<typeof askRecord>

/** The person's answer to an ask. */
export interface AskVerdict {
  approved: boolean
  /** The person's own words. */
  answer?: string
  /** One of the ask's options. */
  choice?: string
  /** For a step: the person did it, or hands it back to the agent. */
  resolution?: 'done' | 'delegated'
  expectedDigest?: string
}

/** The origin host of every ask that the gateway raises. */
export let GATEWAY_HOST = 'corvane-gateway'

/** For a front end whose service calls its gateway by another name. */
export function setGatewayHost(host: string): void {
  GATEWAY_HOST = host
}

export const isFromGateway = ({ origin }: Pick<Ask, 'origin'>): boolean => origin?.host === GATEWAY_HOST

/** Begins the body of an ask that carries an action; the action follows as JSON. */
export const GATEWAY_PREFIX = 'CORVANE_GATEWAY_ACTION_V1\n'

/** The action in the body of an ask; null when the body carries none, or one that is no JSON object. */
export const gatewayFields = (body: string | null | undefined): Fields | null =>
  body?.startsWith(GATEWAY_PREFIX) ? readJson(body.slice(GATEWAY_PREFIX.length), fields) : null
