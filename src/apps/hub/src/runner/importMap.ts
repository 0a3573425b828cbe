import { readFile, stat } from 'node:fs/promises'
import { isBuiltin } from 'node:module'
import { basename, extname, join, posix } from 'node:path'
import { fieldsOf, parseJson } from '@corvane/core/json'
import { HttpError } from '../http'
import { filesOf, readTree } from './files'
import { gitOutput } from './git'

/** A function or class at the top of a file. */
export interface Unit {
  id: string
  file: string
  name: string
  /** What it uses of the world outside the program, such as `fetch`, without what other units do for it. */
  doors: string[]
  isChancy: boolean
  /** Names from code that was not read. */
  unread: string[]
  uses: Set<string>
}

/** What a name in a file stands for: a unit, a door to the world, or code that was not read. */
type Meaning = { unit: string } | { door: string } | { unread: string }

type Verdict = 'pure' | 'effect' | 'unmapped'

/** What was read of a folder: its units, and which file brings in which. */
export interface Survey {
  /** The folder's name. */
  name: string
  units: Map<string, Unit>
  files: Map<string, { lang: string; imports: Set<string> }>
  /** The folders that have a package.json, with the name that it gives. */
  projects: Map<string, unknown>
}

const LANGUAGES = new Map([
  ['.ts', 'typescript'],
  ['.tsx', 'typescript'],
  ['.mts', 'typescript'],
  ['.js', 'javascript'],
  ['.jsx', 'javascript'],
  ['.mjs', 'javascript'],
])
const FILES_MAX = 2000
const FILE_BYTES_MAX = 256 * 1024

const STRINGS_AND_COMMENTS =
  /`(?:\\.|[^\\`])*`|'(?:\\.|[^\\'\n])*'|"(?:\\.|[^\\"\n])*"|\/\/.*|\/\*[\s\S]*?\*\//g
const NAME = '[\\p{L}_$][\\p{L}\\p{N}_$]*'
const IMPORT = new RegExp(
  `^import\\s+(type\\s+)?(?:(${NAME})\\s*,?\\s*)?(?:\\{([^}]*)\\}|\\*\\s*as\\s+(${NAME}))?\\s*from\\s*['"]([^'"]+)['"]`,
  'gmu',
)
const DECLARATION = new RegExp(
  `^(?:export\\s+)?(default\\s+)?(?:abstract\\s+|async\\s+)?(function\\s*\\*?|class|const|let|var|type|interface|enum)\\s+(${NAME})`,
  'gmu',
)
const IS_FUNCTION = /^[^=]*=\s*(?:async\b\s*)?(?:function\b|\([^)]*\)[^=\n]*=>|[\w$]+\s*=>)/
/** The rest of a declaration: all that is indented or closes it. */
const BLOCK = /^.*(?:\n(?:[ \t{})\]].*)?)*/
const NAMES = new RegExp(`(?<![.\\p{L}\\p{N}_$])${NAME}`, 'gu')

const WORLD = new Set([
  'fetch',
  'console',
  'process',
  'document',
  'window',
  'localStorage',
  'WebSocket',
  'setTimeout',
])
const CHANCE = /\bDate\.now\(|\bnew Date\(\)|\bMath\.random\(|\brandom(?:UUID|Bytes|Int)\(/g
const OUTSIDE =
  /^(?:node:)?(?:fs|https?|http2|net|tls|dgram|dns|child_process|cluster|worker_threads|os|process|readline|timers)\b/

/** Reads the code of a folder: what its functions use, and where they reach out of the program. */
export async function surveyCode(folder: string): Promise<Survey> {
  const all = await sourceFiles(folder)
  const paths = all.filter((path) => LANGUAGES.has(extname(path)))
  const texts = new Map<string, string>()
  for (const path of paths.slice(0, FILES_MAX)) {
    const place = join(folder, path)
    if ((await stat(place)).size <= FILE_BYTES_MAX) texts.set(path, await readFile(place, 'utf8'))
  }
  if (!texts.size) {
    throw new HttpError(422, 'nothing_to_map', 'This project has no TypeScript or JavaScript to map.')
  }

  const survey: Survey = { name: basename(folder), units: new Map(), files: new Map(), projects: new Map() }
  for (const path of all.filter((one) => posix.basename(one) === 'package.json')) {
    const { name } = fieldsOf(parseJson(await readFile(join(folder, path), 'utf8')))
    survey.projects.set(posix.dirname(path), name)
  }
  for (const [file, text] of texts) {
    readCode(survey, file, text, (from) => resolveImport(texts, placeOfImport(survey, file, from)))
  }
  // Names that turned out to be plain data or types are no units.
  for (const unit of survey.units.values()) {
    for (const id of unit.uses) if (!survey.units.has(id)) unit.uses.delete(id)
  }
  return survey
}

/** The files of a folder, without those that git ignores: what a build made is not the project's code. */
async function sourceFiles(folder: string): Promise<string[]> {
  const listed = await gitOutput(folder, ['ls-files', '-z', '--cached', '--others', '--exclude-standard'])
  const known = listed === null ? null : new Set(listed.split('\0'))
  return filesOf(await readTree(folder)).filter((path) => known?.has(path) ?? true)
}

/** The project's files that a text imports, and what each imported name stands for. */
function readImports(code: string, resolve: (from: string) => string | null) {
  const imports = new Set<string>()
  const known = new Map<string, Meaning>()
  for (const [, isType, whole, named = '', space, from = ''] of code.matchAll(IMPORT)) {
    if (isType) continue
    const source = resolve(from)
    if (source) imports.add(source)
    const pairs = named.split(',').map((one) => one.trim().split(/\s+as\s+/))
    if (whole) pairs.push(['default', whole])
    if (space) pairs.push(['*', space])
    for (const [name = '', local = name] of pairs) {
      if (!name || name.startsWith('type ')) continue
      if (source && name !== '*') known.set(local, { unit: `${source}#${name}` })
      else if (OUTSIDE.test(from)) known.set(local, { door: `${from} ${name}` })
      else if (!isBuiltin(from)) known.set(local, { unread: from })
    }
  }
  return { imports, known }
}

function readCode(
  survey: Survey,
  file: string,
  text: string,
  resolve: (from: string) => string | null,
): void {
  const uncommented = text.replace(STRINGS_AND_COMMENTS, (found) => (found.startsWith('/') ? ' ' : found))
  const { imports, known } = readImports(uncommented, resolve)

  const code = uncommented
    .replace(IMPORT, '')
    .replace(STRINGS_AND_COMMENTS, (found) => (found.startsWith('`') ? found : "''"))
  const units: { id: string; name: string; body: string }[] = []
  /** What runs when the file is loaded. */
  let start = code
  for (const { 0: line, 1: byDefault, 2: keyword = '', 3: name = '', index } of code.matchAll(DECLARATION)) {
    const body = line + (BLOCK.exec(code.slice(index + line.length))?.[0] ?? '')
    const isData = /^(?:const|let|var)/.test(keyword) && !IS_FUNCTION.test(body)
    if (isData) continue
    start = start.replace(body, () => '')
    if (/^(?:type|interface|enum)/.test(keyword)) continue
    units.push({ id: `${file}#${byDefault ? 'default' : name}`, name, body })
  }
  for (const { id, name } of units) known.set(name, { unit: id })

  for (const { id, name, body } of units) survey.units.set(id, readUnit({ id, file, name }, body, known))
  const loading = readUnit({ id: `${file}#`, file, name: posix.basename(file) }, start, known)
  if (loading.doors.length) survey.units.set(loading.id, loading)
  survey.files.set(file, { lang: LANGUAGES.get(extname(file))!, imports })
}

function readUnit(of: Pick<Unit, 'id' | 'file' | 'name'>, body: string, known: Map<string, Meaning>): Unit {
  const chances = (body.match(CHANCE) ?? []).map((one) => one.replace('(', ''))
  const doors = new Set(chances)
  const unread = new Set<string>()
  const uses = new Set<string>()
  for (const [word] of body.matchAll(NAMES)) {
    const meaning = known.get(word)
    if (!meaning) {
      if (WORLD.has(word)) doors.add(word)
    } else if ('door' in meaning) doors.add(meaning.door)
    else if ('unread' in meaning) unread.add(meaning.unread)
    else if (meaning.unit !== of.id) uses.add(meaning.unit)
  }
  return { ...of, doors: [...doors], isChancy: chances.length > 0, unread: [...unread], uses }
}

/** Where an import points: beside its file, or into the sources of a project that it names. Null for a library. */
function placeOfImport({ projects }: Survey, file: string, from: string): string | null {
  if (from.startsWith('.')) return posix.join(posix.dirname(file), from)
  for (const [folder, name] of projects) {
    if (typeof name === 'string' && `${from}/`.startsWith(`${name}/`)) {
      return posix.join(folder, 'src', from.slice(name.length))
    }
  }
  return null
}

/** The file that stands at such a place, whatever ending the import gave it. */
function resolveImport(files: Map<string, string>, path: string | null): string | null {
  if (path === null) return null
  const stem = path.replace(/\.[mc]?jsx?$/, '')
  const endings = [...LANGUAGES.keys()]
  const places = [
    path,
    ...[path, stem, `${path}/index`].flatMap((one) => endings.map((ending) => one + ending)),
  ]
  return places.find((one) => files.has(one)) ?? null
}

/** Whoever uses something that reaches outside does so too. */
export function judge(units: Map<string, Unit>): Map<string, { status: Verdict; why: string }> {
  const users = new Map<string, Unit[]>()
  for (const unit of units.values()) {
    for (const used of unit.uses) {
      const known = users.get(used)
      if (known) known.push(unit)
      else users.set(used, [unit])
    }
  }
  const verdicts = new Map<string, { status: Verdict; why: string }>()
  const spread = (status: Verdict, reasonOf: (unit: Unit) => string | false, what: string) => {
    const found: Unit[] = []
    const judgeOne = (unit: Unit, why: string | false) => {
      if (!why || verdicts.has(unit.id)) return
      verdicts.set(unit.id, { status, why })
      found.push(unit)
    }
    for (const unit of units.values()) judgeOne(unit, reasonOf(unit))
    for (const { id, name } of found) {
      for (const unit of users.get(id) ?? []) judgeOne(unit, `Uses ${name}, which ${what}`)
    }
  }
  spread('effect', ({ doors }) => doors.length > 0 && `Reaches ${doors.join(', ')}`, 'reaches outside')
  spread(
    'unmapped',
    ({ unread }) => unread.length > 0 && `Uses ${unread.join(', ')}, not read`,
    'is not proven',
  )
  for (const id of units.keys()) {
    if (!verdicts.has(id))
      verdicts.set(id, { status: 'pure', why: 'Nothing in it reaches outside the program' })
  }
  return verdicts
}
