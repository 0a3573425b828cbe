import { type Fields, withoutGaps } from '../json'
import { text } from '../read'
import type { Checker } from '../shells/checker'
import { CUT_AT, type PluginLook } from './pluginPackage'

// What a package and its views have in common.

export const NEXT_TO_PACKAGE = 'must be a file next to the package'

export const isRelativeFile = (name: string): boolean => name !== '' && !/^[a-z]+:|^\/|\.\./i.test(name)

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
