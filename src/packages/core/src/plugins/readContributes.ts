import { isFields, withoutGaps } from '../json'
import { filled, text } from '../read'
import { Checker } from '../shells/checker'
import {
  type Contribution,
  CUT_AT,
  PLUGIN_LIMITS,
  type PluginContributes,
  type PluginView,
} from './pluginPackage'
import { boundedList, checkBody, isRelativeFile, lookOf, NEXT_TO_PACKAGE } from './rules'

const VIEW_ID = /^[a-z0-9][a-z0-9-]{0,31}$/

/** Reads what a package contributes, and appends what is wrong with it to `problems`. */
export function readContributes(
  value: unknown,
  requireBody: boolean,
  problems: string[],
): PluginContributes | undefined {
  const check = new Checker(problems)
  if (value === undefined) return undefined
  if (!isFields(value)) return check.note('contributes', 'must be an object')
  return withoutGaps({
    toolsets: readDocuments('contributes.toolsets', value.toolsets, requireBody, check),
    shells: readDocuments('contributes.shells', value.shells, requireBody, check),
    views: readViews(value.views, requireBody, check),
  })
}

function readDocuments(
  path: string,
  value: unknown,
  requireBody: boolean,
  check: Checker,
): Contribution[] | undefined {
  function readOne(at: string, entry: unknown): Contribution | undefined {
    if (isFields(entry)) return entry
    if (typeof entry !== 'string') return check.note(at, 'must be a document or a file name')
    if (requireBody) return check.note(at, 'must be the document itself here (resolve files first)')
    return isRelativeFile(entry) ? entry : check.note(at, NEXT_TO_PACKAGE)
  }
  return boundedList(path, value, PLUGIN_LIMITS.contributes, check)?.flatMap<Contribution>(
    (entry, index) => readOne(`${path}[${index}]`, entry) ?? [],
  )
}

function readViews(value: unknown, requireBody: boolean, check: Checker): PluginView[] | undefined {
  const entries = boundedList('contributes.views', value, PLUGIN_LIMITS.contributes, check)
  if (!entries) return undefined
  const views = new Map<string, PluginView>()
  check.eachObject('contributes.views', entries, (sent, path) => {
    const id = text(sent.id) ?? ''
    if (!VIEW_ID.test(id)) return check.note(`${path}.id`, 'lowercase letters, digits and dashes')
    if (views.has(id)) return check.note(`${path}.id`, `"${id}" twice`)
    const title = text(sent.title)?.trim().slice(0, CUT_AT.viewTitle) ?? ''
    if (!title) check.note(`${path}.title`, 'required')
    const body = filled(sent.body)
    const entry = filled(text(sent.entry)?.trim())
    if (!body && !entry) check.note(path, 'needs body or entry')
    if (entry && !isRelativeFile(entry)) check.note(`${path}.entry`, NEXT_TO_PACKAGE)
    checkBody(`${path}.body`, body, requireBody, check)
    views.set(id, withoutGaps({ id, title, body, entry, ui: text(sent.ui), ...lookOf(sent) }))
  })
  return [...views.values()]
}
