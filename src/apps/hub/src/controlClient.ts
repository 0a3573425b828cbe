import type * as areas from './areas'
import type { Match, Rule, steering } from './control'
import { CONTROL_PATH, WORLD_COOKIE } from './controlNames'
import type * as runnerAreas from './runner/areas'

/** A cookie as a browser's test driver takes it. */
interface TestCookie {
  name: string
  value: string
  url: string
}

export interface Held {
  /** Lets what was held back go on, and holds nothing more. */
  release(): Promise<void>
}

type Answer = { status: number; body?: unknown }
type Who = { workspace?: string; email?: string }

/** The commands of all these areas, in one record. */
type CommandsOf<Make> = (
  Make extends (...args: never[]) => { commands: infer Some }
    ? (all: Some) => void
    : never
) extends (all: infer All) => void
  ? All
  : never

/** Commands as a test calls them: without the leading arguments that the hub fills in, and answered later. */
type Remote<Commands, Filled extends unknown[]> = {
  [Name in keyof Commands]: Commands[Name] extends (...args: [...Filled, ...infer Args]) => infer Result
    ? (...args: Args) => Promise<Awaited<Result>>
    : never
}

type HubCommands = Remote<CommandsOf<(typeof areas)[keyof typeof areas] | typeof steering>, [world: never]>
type RunnerCommands = Remote<CommandsOf<(typeof runnerAreas)[keyof typeof runnerAreas]>, []>

/** `own`, with every other name as a command that `tell` sends. */
function withCommands<Own extends object, Commands>(
  own: Own,
  tell: (command: string, args: unknown[]) => Promise<unknown>,
): Own & Commands {
  return new Proxy(own, {
    get(target, name) {
      // With a `then` it would be taken for a promise.
      if (name in target || typeof name !== 'string' || name === 'then') return Reflect.get(target, name)
      return (...args: unknown[]) => {
        // JSON would turn a left-out argument into null, which no default replaces.
        const given = args.findLastIndex((one) => one !== undefined) + 1
        return tell(name, args.slice(0, given))
      }
    },
  }) as Own & Commands
}

export type HubControl = ReturnType<typeof hubControl>

/**
 * Steers what one account meets at the hub. Each account has a world of its own, so tests that use different
 * addresses never meet, and may run against one hub at the same time.
 *
 * Put `cookies()` (signed out) or `signIn()` (signed in) into the browser before the app opens. Beside what stands
 * here it has the `commands` of every area and those of `control.ts`, under their own names: nothing is added here.
 */
export function hubControl({ url, key }: { url: string; key: string }, account: string) {
  const tell = async (command: string, args: unknown[]): Promise<unknown> => {
    const answer = await fetch(`${url}${CONTROL_PATH}/${command}`, {
      method: 'POST',
      headers: { authorization: `Bearer ${key}`, 'content-type': 'application/json' },
      body: JSON.stringify({ account, args }),
    })
    const text = await answer.text()
    if (!answer.ok) throw new Error(`The hub refused "${command}" with ${answer.status}: ${text}`)
    return text ? JSON.parse(text) : undefined
  }
  const hub = withCommands<object, HubCommands>({}, tell)
  const worldCookie: TestCookie = { name: WORLD_COOKIE, value: account, url }

  const addRule = async (rule: Rule): Promise<Held> => {
    const { id } = await hub.addRule(rule)
    return { release: () => hub.endRule(id) }
  }

  const own = {
    account,

    /** Makes what the browser does before the sign-in count as this account's. */
    async cookies(): Promise<TestCookie[]> {
      // The hub knows a world from its first command on.
      await hub.people()
      return [worldCookie]
    },

    /** Signs the account in without the form; `workspace` is the name of the one to look at. */
    async signIn({ workspace, email = account }: Who = {}): Promise<TestCookie[]> {
      const { secret, cookieName } = await hub.admit({ kind: 'session', workspace, email })
      return [worldCookie, { name: cookieName, value: secret, url }]
    },

    /** A token of the account: of a paired phone ("device"), or one that an administrator types in ("api"). */
    async token(kind: 'device' | 'api', { workspace, email = account }: Who = {}): Promise<string> {
      return (await hub.admit({ kind, workspace, email })).secret
    },

    /** Carries matching requests out, but holds their answers back. */
    hold: (match: Match, options: Pick<Rule, 'times' | 'carryOut' | 'answer' | 'cut'> = {}) =>
      addRule({ ...options, match, hold: true }),

    /** Answers matching requests with a refusal (or any other answer) in place of the hub's. */
    refuse: (match: Match, answer: Answer, options: Pick<Rule, 'times' | 'carryOut'> = {}) =>
      addRule({ ...options, match, answer }),

    /** Breaks the connection of matching requests off; with `carryOut` only the answer gets lost. */
    cut: (match: Match, options: Pick<Rule, 'times' | 'carryOut'> = {}) =>
      addRule({ ...options, match, cut: true }),

    /** The commands of the runner's areas, on one machine. */
    on: (machineId: string) =>
      withCommands<object, RunnerCommands>({}, (command, args) => hub.tellRunner(machineId, command, args)),
  }
  return withCommands<typeof own, HubCommands>(own, tell)
}
