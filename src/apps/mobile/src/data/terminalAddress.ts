import { withQuery } from '@corvane/core/http'
import { termWsUrl } from '@corvane/core/terminals/address'
import { relayBase, relayToken } from './relay'

interface TerminalPlan {
  /** The live shell to join, or to go by. */
  sid?: string
  /** The conversation to go on with. */
  resume?: string
  attach?: boolean
  /** Joins without taking the wheel. */
  watchFirst?: boolean
  thread?: string
}

/** Asks for wheel frames, which say who may type, and for a closed frame before a refusal. */
export function withWheelQuery(url: string, watchFirst: boolean): string {
  return withQuery(url, { wheel: 1, take: watchFirst ? 0 : null, closed: 1 })
}

/** The socket address of a terminal on a machine. It carries the token: a browser's socket has no headers. */
export function termSocketUrl(
  node: string,
  workspace: string,
  command: string,
  { sid = '', resume = '', attach = false, watchFirst = false, thread }: TerminalPlan = {},
): string {
  const extras = thread ? { thread } : {}
  const url = termWsUrl(
    relayBase(node),
    workspace,
    command,
    relayToken(),
    sid,
    resume,
    attach,
    '',
    '',
    extras,
  )
  return withWheelQuery(url, watchFirst)
}
