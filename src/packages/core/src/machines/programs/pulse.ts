import type { Transport } from '../../bridge'
import { encoded } from '../../http'
import type { Answer } from '../../peer'
import {
  asSent,
  block,
  field,
  fields,
  flag,
  mapped,
  number,
  or,
  type Read,
  record,
  rows,
  text,
} from '../../read'
import { programPeer } from './programPeer'

// The pulse looks over the person's repositories with a model, tick by tick, and leaves proposals to judge.

export const PULSE_OFF_REASON = 'the pulse is off on this machine'

const words = or(text, '')
const count = or(number, 0)
const entries = rows(asSent)

export const readPulse = block({
  /** Whether the companion has a pulse at all: true whenever it reports one. */
  enabled: (): boolean => true,
  on: or(flag, true),
  state: words,
  reason: words,
  model: words,
  intervalSeconds: count,
  lastTick: or(asSent<string | number>, null),
  lastCall: or(asSent<string | number>, null),
  callsToday: count,
  /** The most model calls of one day. */
  ceiling: count,
  quiet: words,
  /** Proposals that wait for a verdict. */
  open: entries,
  recent: entries,
  muted: entries,
  repos: entries,
  focus: words,
})
export type PulseStatus = Read<typeof readPulse>

export interface PulseTick {
  outcome: string
  reason?: string
  calls: number
  proposals: number
}

export interface PulseTickAnswer {
  tick: PulseTick
  status: PulseStatus
}

export const pulseOff = (reason: string): PulseStatus => ({
  ...readPulse({}),
  enabled: false,
  on: false,
  state: 'off',
  reason,
})

// An answer without a status fails: the defaults would pass for a pulse that is on and has nothing to say.
const status = mapped(fields, readPulse)
const offByCode = ({ code }: Answer) => pulseOff(code || PULSE_OFF_REASON)

const statusRule = {
  read: status,
  on: { 503: ({ code, message }: Answer) => pulseOff(code || message || PULSE_OFF_REASON) },
}

const tickRule = {
  read: record({ tick: asSent<PulseTick>, status }),
  on: {
    503: (answer: Answer): PulseTickAnswer => ({
      tick: { outcome: 'off', ...(answer.code && { reason: answer.code }), calls: 0, proposals: 0 },
      status: offByCode(answer),
    }),
  },
}

const pulse = (base: string, token: string, transport?: Transport) =>
  programPeer('Pulse', base, token, transport)

export const fetchPulseStatus = (base: string, token: string, transport?: Transport) =>
  pulse(base, token, transport).json('GET', '/companion/pulse/status', statusRule)

export const postPulseTick = (base: string, token: string, transport?: Transport): Promise<PulseTickAnswer> =>
  pulse(base, token, transport).json('POST', '/companion/pulse/tick', tickRule)

/** Asks for a look right now. A companion that lacks this door ticks instead. */
export async function postPulseLook(
  base: string,
  token: string,
  transport?: Transport,
): Promise<PulseTickAnswer> {
  const looked = await pulse(base, token, transport).json<PulseTickAnswer, PulseTickAnswer | null>(
    'POST',
    '/companion/pulse/now',
    { ...tickRule, on: { ...tickRule.on, 404: () => null, 405: () => null } },
  )
  return looked ?? postPulseTick(base, token, transport)
}

export const postPulseEnabled = (base: string, token: string, on: boolean, transport?: Transport) =>
  pulse(base, token, transport).json('POST', '/companion/pulse/enabled', { ...statusRule, body: { on } })

export const postPulseVerdict = (
  base: string,
  token: string,
  id: string,
  verdict: string,
  transport?: Transport,
) =>
  pulse(base, token, transport).json('POST', encoded`/companion/pulse/proposals/${id}`, {
    body: { verdict },
    read: field('status', status),
    on: { 503: offByCode },
  })

export const deletePulseMute = (base: string, token: string, key: string, transport?: Transport) =>
  pulse(base, token, transport).json('DELETE', encoded`/companion/pulse/muted/${key}`, statusRule)
