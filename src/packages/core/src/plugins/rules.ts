import { type Fields, withoutGaps } from '../json'
import { text } from '../read'
import type { Checker } from '../shells/checker'
import { CUT_AT, type PluginLook } from './pluginPackage'

// What a package and its views have in common.

export const NEXT_TO_PACKAGE = 'must be a file next to the package'

/**
 * Whether a name stays beside the package, both as a path and as an address. An address ignores blanks and control
 * characters at its start and line breaks and tabs anywhere, and reads "%2e" as a dot and a backslash as a slash.
 */
export function isRelativeFile(name: string): boolean {
  const asRead = name.replace(/^[\p{Cc} ]+|[\t\r\n]/gu, '').replace(/%2e/gi, '.')
  return asRead !== '' && !/^[a-z][a-z\d+.-]*:|^[/\\]|\.\./i.test(asRead)
}

export function checkBody(path: string, body: string | undefined, required: boolean, check: Checker): void {
  if (!body && required) check.note(path, 'required here (resolve entry first)')
  if (body && !body.includes('QV.register')) check.note(path, 'must call QV.register({ mount(ctx, root) })')
}

export const lookOf = (sent: Fields): PluginLook =>
  withoutGaps({
    icon: text(sent.icon)?.slice(0, CUT_AT.icon),
    glyph: text(sent.glyph)?.slice(0, CUT_AT.glyph),
  })

/** A look without its empty texts. */
export const filledLook = ({ icon, glyph }: PluginLook): PluginLook => ({
  ...(icon && { icon }),
  ...(glyph && { glyph }),
})

/** A list that may be left out, and is still read whole when it is too long. */
export function boundedList(
  path: string,
  value: unknown,
  max: number,
  check: Checker,
): unknown[] | undefined {
  const entries = check.list(path, value)
  if (entries.length > max) check.note(path, `more than ${max}`)
  return Array.isArray(value) ? entries : undefined
}
