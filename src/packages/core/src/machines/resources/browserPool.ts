import type { Transport } from '../../bridge'
import { fileAddress } from '../../fileAddress'
import { encoded } from '../../http'
import type { Fields } from '../../json'
import { type Answer, peer } from '../../peer'
import { asSent, field, fields, number, or, rows, text } from '../../read'
import { Refusal } from '../../refusal'

export const BROWSER_DEVICE_PRESETS = [
  { id: 'desktop', label: 'Desktop', width: 1280, height: 800 },
  { id: 'iphone-15', label: 'iPhone', width: 393, height: 852 },
  { id: 'pixel-8', label: 'Pixel', width: 412, height: 915 },
  { id: 'ipad-11', label: 'iPad', width: 820, height: 1180 },
] as const

export type BrowserOpen =
  | { kind: 'session'; session: Fields }
  | { kind: 'full'; message: string; max: number; inUse: number }
  | { kind: 'browsersMissing'; install: unknown }

export type BrowserProfiles = { kind: 'unsupported' } | { kind: 'profiles'; profiles: unknown[] }

const refusal = (said: string, answer: Answer) =>
  new Refusal(said || `browser sessions: ${answer.status}`, answer)

const openRule = {
  read(value: unknown): BrowserOpen | undefined {
    const body = fields(value)
    if (body?.browsersMissing) return { kind: 'browsersMissing', install: body.install }
    return body && { kind: 'session', session: body }
  },
  on: {
    409: ({ message, body }: Answer): BrowserOpen => ({
      kind: 'full',
      message: message || 'the browser pool is full',
      max: number(body.max) ?? 0,
      inUse: number(body.inUse) ?? 0,
    }),
  },
  refused: (answer: Answer) => refusal(answer.message, answer),
}

const sessionDoor = (id: string, door = '') => encoded`/browser/sessions/${id}` + door
const profileDoor = (id: string, door = '') => encoded`/browser/profiles/${id}` + door
const profileList = field('profiles', rows(asSent))

/** The browser sessions that a runner keeps on its machine, and the saved profiles that they sign in with. */
export function browserPoolSource(base: string, token = '', transport?: Transport) {
  const { json, tell, send, answer } = peer({
    base,
    token,
    transport,
    refused: (got) => refusal(got.said, got),
  })
  return {
    list: () => json('GET', '/browser/sessions'),
    open: (options: object = {}) => json('POST', '/browser/sessions', { ...openRule, body: options }),
    profiles: () =>
      json<BrowserProfiles, BrowserProfiles>('GET', '/browser/profiles', {
        read: (body) => ({ kind: 'profiles', profiles: profileList(body) }),
        on: { 404: () => ({ kind: 'unsupported' }) },
      }),
    addProfile: (profile: object) => json('POST', '/browser/profiles', { body: profile }),
    patchProfile: (id: string, changes: object) => json('PATCH', profileDoor(id), { body: changes }),
    forgetProfile: (id: string) => tell('DELETE', profileDoor(id)),
    signIn: (id: string, url?: string) =>
      json('POST', profileDoor(id, '/signin'), { ...openRule, body: url ? { url } : {} }),
    act: (session: string, action: object) => json('POST', sessionDoor(session, '/act'), { body: action }),
    step: (session: string, step: unknown) => json('POST', sessionDoor(session, '/step'), { body: { step } }),
    read: (session: string, kind = 'text') =>
      json('GET', sessionDoor(session, `/read?kind=${kind}`), { read: field('text', or(text, '')) }),
    /** Whoever has shown the picture revokes its object address. */
    async shot(session: string) {
      const response = await send('GET', sessionDoor(session, '/shot'))
      const pixels = (header: string) => Number(response.headers.get(header)) || 0
      const url = await fileAddress(await response.blob())
      return { url, width: pixels('X-Viewport-Width'), height: pixels('X-Viewport-Height') }
    },
    hold: (session: string, by: unknown) => json('POST', sessionDoor(session, '/hold'), { body: { by } }),
    tapeStart: (session: string) => json('POST', sessionDoor(session, '/tape'), { body: { on: true } }),
    /** Gives the recorded steps. */
    tapeStop: (session: string) =>
      json('POST', sessionDoor(session, '/tape'), {
        body: { on: false },
        read: field('steps', rows(asSent)),
      }),
    /** How many steps are on the tape; -1 when the runner does not tell. */
    async tapeSteps(session: string): Promise<number> {
      const { ok, body } = await answer('GET', sessionDoor(session, '/tape'))
      return ok ? asSent<number>(body.steps ?? -1) : -1
    },
    /** The address of the session's DevTools protocol. */
    cdp: (session: string) => json('GET', sessionDoor(session, '/cdp'), { read: field('cdp', or(text, '')) }),
    close: (session: string) => tell('DELETE', sessionDoor(session)),
    install: (confirm = false) => json('POST', '/browser/install', { body: { confirm } }),
  }
}
