import type { Transport } from '../../bridge'
import { failureText } from '../../failureText'
import { isTrue, or, type Read, record, rows, text } from '../../read'
import { companion } from '../companion'
import { doorOf } from '../workspaces'

/** Where a person is sent when the machine names no install page, unless the front end gives its own. */
const CURSOR_INSTALL_URL = 'https://cursor.com/cli'

const status = (installUrl: string) =>
  record({
    installed: isTrue,
    authenticated: isTrue,
    editor: isTrue,
    version: or(text, ''),
    installUrl: or(text, installUrl),
    models: rows(record({ id: text, label: text })),
  })
export type CursorStatus = Read<ReturnType<typeof status>>

export const readCursorStatus = (body: unknown, installUrl = CURSOR_INSTALL_URL): CursorStatus | null =>
  status(installUrl)(body) ?? null

/** The Cursor command-line tool of a machine; null on any failure. */
export const cursorStatus = (
  base: string,
  token: string,
  transport?: Transport,
  installUrl = CURSOR_INSTALL_URL,
) =>
  companion(base, token, transport)
    .ask('GET', '/cursor/status', { read: status(installUrl) })
    .catch(() => null)

/** The machine's own sentences about a missing Cursor or a bad folder. No other failure is meant for a person. */
const WORTH_SAYING = /^(Install Cursor|that folder|cwd must)/i
const NOT_REACHED = 'Could not reach that computer just now. Try again in a moment.'

export async function openInCursor(
  base: string,
  token: string,
  id: string,
  cwd?: string,
  transport?: Transport,
): Promise<{ ok: true } | { ok: false; said: string }> {
  try {
    await companion(base, token, transport).tell('POST', doorOf(id, '/cursor/open'), {
      body: cwd ? { cwd } : {},
    })
    return { ok: true }
  } catch (failure) {
    const said = failureText(failure)
    return { ok: false, said: WORTH_SAYING.test(said) ? said : NOT_REACHED }
  }
}
