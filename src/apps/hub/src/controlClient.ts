import type { NodeRecord } from '@corvane/core/machines/nodes'
import type { Ask } from './areas/asks'
import type { ScriptedReply } from './areas/assistant'
import type { Match, Rule, SeenRequest } from './control'
import type { Machine, Person } from './world'

export const CONTROL_PATH = '/_hub/control'
/** Tells the hub to whose world a browser belongs while nobody is signed in there. */
export const WORLD_COOKIE = 'corvane_world'

/** A cookie as a browser's test driver takes it. */
export interface TestCookie {
  name: string
  value: string
  url: string
}

export interface Held {
  /** Lets what was held back go on, and holds nothing more. */
  release(): Promise<void>
}

type Answer = { status: number; body?: unknown }

/**
 * Steers what one account meets at the hub. Each account has a world of its own, so tests that use different
 * addresses never meet, and may run against one hub at the same time.
 *
 * Put `cookies()` (signed out) or `signIn()` (signed in) into the browser before the app opens.
 */
export class HubControl {
  constructor(
    private readonly hub: { url: string; key: string },
    readonly account: string,
  ) {}

  private async tell<T>(command: string, args: object = {}): Promise<T> {
    const answer = await fetch(`${this.hub.url}${CONTROL_PATH}/${command}`, {
      method: 'POST',
      headers: { authorization: `Bearer ${this.hub.key}`, 'content-type': 'application/json' },
      body: JSON.stringify({ account: this.account, args }),
    })
    const text = await answer.text()
    if (!answer.ok) throw new Error(`The hub refused "${command}" with ${answer.status}: ${text}`)
    return (text ? JSON.parse(text) : undefined) as T
  }

  /** Makes what the browser does before the sign-in count as this account's. */
  async cookies(): Promise<TestCookie[]> {
    // The hub knows a world from its first command on.
    await this.people()
    return [{ name: WORLD_COOKIE, value: this.account, url: this.hub.url }]
  }

  /** Signs the account in without the form; `workspace` is the name of the one to look at. */
  async signIn(options: { workspace?: string; email?: string } = {}): Promise<TestCookie[]> {
    const { secret, cookieName } = await this.admit('session', options)
    return [...(await this.cookies()), { name: cookieName, value: secret, url: this.hub.url }]
  }

  /** A token of the account: of a paired phone ("device"), or one that an administrator types in ("api"). */
  async token(kind: 'device' | 'api', options: { workspace?: string; email?: string } = {}): Promise<string> {
    return (await this.admit(kind, options)).secret
  }

  private admit(kind: string, { workspace, email = this.account }: { workspace?: string; email?: string }) {
    return this.tell<{ secret: string; cookieName: string }>('admit', { kind, workspace, email })
  }

  /** The account's person, then their teammates, who can sign in to the same world with their own addresses. */
  people(): Promise<Person[]> {
    return this.tell('people')
  }

  /** The last sign-in code that was sent, by default to the account itself. */
  lastCode(email = this.account): Promise<string | null> {
    return this.tell('lastCode', { email: email.trim().toLowerCase() })
  }

  /** The link that a signed-in computer shows to a phone, and the code in it. */
  pairLink(options: { workspace?: string } = {}): Promise<{ code: string; link: string }> {
    return this.tell('pairLink', options)
  }

  /** Carries matching requests out, but holds their answers back. */
  hold(match: Match, options: Pick<Rule, 'times' | 'carryOut' | 'answer' | 'cut'> = {}): Promise<Held> {
    return this.addRule({ ...options, match, hold: true })
  }

  /** Answers matching requests with a refusal (or any other answer) in place of the hub's. */
  refuse(match: Match, answer: Answer, options: Pick<Rule, 'times' | 'carryOut'> = {}): Promise<Held> {
    return this.addRule({ ...options, match, answer })
  }

  /** Breaks the connection of matching requests off; with `carryOut` only the answer gets lost. */
  cut(match: Match, options: Pick<Rule, 'times' | 'carryOut'> = {}): Promise<Held> {
    return this.addRule({ ...options, match, cut: true })
  }

  private async addRule(rule: Rule): Promise<Held> {
    const { id } = await this.tell<{ id: string }>('addRule', rule)
    return { release: () => this.tell('endRule', { id }) }
  }

  /** What this account's apps have asked so far, oldest first. */
  requests(match: Match): Promise<SeenRequest[]> {
    return this.tell('requests', match)
  }

  /** Waits until so many matching requests have come, held ones included. */
  waitForRequests(match: Match, count = 1, timeoutMs = 30_000): Promise<SeenRequest[]> {
    return this.tell('waitForRequests', { match, count, timeoutMs })
  }

  /** Drops open sockets, as a lost network does, or closes them with a code. Gives how many there were. */
  dropSockets(path: string, close: { code?: number; reason?: string } = {}): Promise<number> {
    return this.tell('dropSockets', { path, ...close })
  }

  machines(): Promise<NodeRecord[]> {
    return this.tell('machines')
  }

  /** Changes a machine's record; watching apps hear of it. */
  patchMachine(id: string, fields: Partial<Machine>): Promise<NodeRecord> {
    return this.tell('patchMachine', { id, fields })
  }

  /** Lets a new machine dial in with the code of a pairing offer, as its install line does. */
  async dialIn(code: string, machine: { name: string; os: string; arch: string }): Promise<{ id: string }> {
    const answer = await fetch(`${this.hub.url}/api/nodes/join`, {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify({ code, ...machine }),
    })
    if (!answer.ok) throw new Error(`The hub did not let the machine dial in: ${answer.status}`)
    return answer.json()
  }

  /** Lets somebody ask the account's person; an action whose origin is the gateway gets its digest from the hub. */
  ask(fields: Partial<Ask> & Pick<Ask, 'subject'>): Promise<Ask> {
    return this.tell('ask', fields)
  }

  /** Lets the person answer an ask somewhere else. */
  closeAsk(id: string): Promise<void> {
    return this.tell('closeAsk', { id })
  }

  /** Sets what the assistant streams next; "done" follows by itself. */
  nextReply(reply: ScriptedReply): Promise<void> {
    return this.tell('nextReply', reply)
  }

  /** Answers or closes a feedback note. */
  patchNote(id: string, fields: { status?: string; reply?: string }): Promise<void> {
    return this.tell('patchNote', { id, fields })
  }

  /** The push addresses that are subscribed. */
  phones(): Promise<string[]> {
    return this.tell('phones')
  }

  /** Lets somebody write to a group, by its title, or to a person. People go by address, name or first name. */
  say(from: string, to: string, text: string): Promise<void> {
    return this.tell('say', { from, to, text })
  }

  /** Lets a teammate call the account's person, until they hang up. */
  ring(from: string): Promise<void> {
    return this.tell('ring', { from })
  }

  hangUp(): Promise<void> {
    return this.tell('hangUp')
  }

  /** Moves this account's clock at the hub, so that codes, offers and sessions run out. */
  advance(ms: number): Promise<void> {
    return this.tell('advance', { ms })
  }

  /** Starts the account afresh: new records, nobody signed in, no rules. */
  reset(): Promise<void> {
    return this.tell('reset')
  }
}
