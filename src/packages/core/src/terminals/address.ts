import { socketAddress } from '../streams/socketAddress'

/** What a terminal may be opened with besides its command; each is sent only when it is set. */
export interface TermExtras {
  cwd?: string
  thread?: string
  approvals?: string
  access?: string
  /** "0" closes reading too; counts only beside `access`. */
  read?: string
  account?: string
  first?: string
  marks?: boolean
  /** Asks for wheel frames: who may type. */
  wheel?: boolean
  /** Joins without taking the wheel. */
  watch?: boolean
  /** Asks for a closed frame before a refusal. */
  closed?: boolean
  boot?: string
}

/** The path and query of a terminal in a workspace. The runner expects the parameters in this order. */
export function wsTermPath(
  workspace: string,
  command: string,
  token: string,
  sid = '',
  resume = '',
  attach = false,
  desk = '',
  model = '',
  extra: TermExtras = {},
): string {
  const { access, wheel } = extra
  const query = [
    `cmd=${command}`,
    'hello=1',
    parameter('sid', sid),
    sid && attach && 'attach=1',
    parameter('resume', resume),
    resume && 'refused=1',
    parameter('desk', desk),
    parameter('model', model),
    parameter('cwd', extra.cwd),
    parameter('thread', extra.thread),
    parameter('approvals', extra.approvals),
    parameter('access', access),
    access && extra.read === '0' && 'read=0',
    parameter('account', extra.account),
    parameter('first', extra.first),
    extra.marks && 'marks=1',
    wheel && 'wheel=1',
    wheel && extra.watch && 'take=0',
    extra.closed && 'closed=1',
    parameter('boot', extra.boot),
    parameter('token', token),
  ]
  return `/workspaces/${encodeURIComponent(workspace)}/term?${query.filter(Boolean).join('&')}`
}

const parameter = (name: string, value = '') => value && `${name}=${encodeURIComponent(value)}`

/** The path of a machine's terminal outside any workspace. */
export function plainTermPath(token: string): string {
  return token ? `/ws?token=${encodeURIComponent(token)}` : '/ws'
}

/** The socket address of a terminal; without a workspace it is the machine's plain one, and only the token counts. */
export function termWsUrl(base: string, ...terminal: Parameters<typeof wsTermPath>): string {
  const [workspace, , token] = terminal
  const path = workspace ? wsTermPath(...terminal) : plainTermPath(token)
  return socketAddress(base, path)
}

/** The socket address of a machine's screen, at `fps` pictures a second. */
export function screenWsUrl(base: string, token: string, fps: number): string {
  return socketAddress(base, '/screen/stream', { fps: Math.max(1, Math.round(fps)), token })
}
