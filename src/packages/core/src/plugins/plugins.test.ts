/*
 * Follows a plugin package from its raw form to the shells, views and tool sets that it brings.
 * `plugin` makes a good package from which each case departs, while `accepted` and `problemsOf`
 * open the answer from its two sides. Lists of problems are compared whole and in order, so a
 * change to the wording or to the sequence of checks in the parser shows up here. The last tests
 * turn to shell templates and to the file names that a package may use.
 */
import {
  bringsWords,
  duplicateShellDoc,
  isReadOnlyShell,
  type ParseAnswer,
  parsePluginPackage,
  parseShellDoc,
  pluginBrings,
  pluginShells,
  pluginToolSets,
  resolvePluginFiles,
  SHELL_TEMPLATES,
  shellFromTemplate,
  viewPackages,
} from '../formats'

const body = 'QV.register({})'
const manifest = { id: 'acme.notes', name: 'Notes', provides: { surface: { where: 'dock' } } }
/**
 * `more` comes last, so a case can replace a good field, or take it away by giving undefined.
 */
const plugin = (more: object = {}) => ({ corvane: 'plugin', version: 1, manifest, body, ...more })
const shell = shellFromTemplate('calls', 'Calls', 'calls')
const problemsOf = (answer: ParseAnswer<unknown>) => (answer.ok ? [] : answer.problems)

function accepted<T>(answer: ParseAnswer<T>): T {
  // Throws the problems themselves, so that a failed test says why the package was refused.
  if (!answer.ok) throw new Error(answer.problems.join('\n'))
  return answer.value
}

test('a package is written in one form, its long texts cut', () => {
  // The keys are out of order on purpose, and `other` and `key` are unknown and must vanish. The
  // title loses its blank before the cut, so 70 letters become 60; the glyph "123" becomes "12";
  // an empty icon goes, but an empty `ui` stays.
  const sent = plugin({
    contributes: { views: [{ glyph: '123', ui: '', entry: ' v.js ', title: ' V ', id: 'v' }], other: 1 },
    toolpad: { icon: '', glyph: 'abc' },
    commands: [{ id: 'acme.notes.x', title: ` ${'t'.repeat(70)}`, key: 'k' }],
    ui: '',
  })
  // Compared as JSON text because `toEqual` would overlook the order of keys.
  expect(JSON.stringify(accepted(parsePluginPackage(sent)))).toBe(
    JSON.stringify(
      plugin({
        ui: '',
        commands: [{ id: 'acme.notes.x', title: 't'.repeat(60) }],
        toolpad: { glyph: 'ab' },
        contributes: { views: [{ id: 'v', title: 'V', entry: 'v.js', ui: '', glyph: '12' }] },
      }),
    ),
  )
})

// Each row lays its facts over the good package and lists all problems that must come back. The
// first two rows have more wrong with them, but a bad format or version stops the reading. The
// version is compared by type too, so the text '1' is refused although the message prints it like
// the number.
test.each<[object, string[]]>([
  [{ corvane: 'shell', version: 2 }, ['corvane: must be "plugin" (this is not a Corvane plugin package)']],
  [{ version: '1', ui: 1 }, ['version: 1 is not read here; this build reads version 1']],
  [
    { manifest: [], body: 1, ui: null, commands: {}, toolpad: null, contributes: [] },
    [
      'manifest: must be an object (the Apps & Plugins manifest)',
      'body: must be a string',
      'body or entry: the plugin needs code',
      'ui: must be a string',
      'commands: must be a list',
      'toolpad: must be an object',
      'contributes: must be an object',
    ],
  ],
  [
    {
      manifest: { id: 'notes', name: ' ' },
      commands: [
        { id: 'x', title: 'X' },
        { id: 'notes.x', title: ' ' },
      ],
    },
    [
      'manifest.id: a plugin id has a namespace, like acme.notes (got "notes")',
      'manifest.name: required',
      'commands[0].id: must start with "notes."',
      'commands[1]: needs id and title',
    ],
  ],
  [
    { manifest: { name: 'N' } },
    ['manifest.id: a plugin id has a namespace, like acme.notes (got undefined)'],
  ],
  [{ body: '', entry: ' ' }, ['entry: must be a file name', 'body or entry: the plugin needs code']],
  [
    { body: 'x', entry: 'a/../b' },
    [
      'entry: must be a file next to the package (no scheme, no leading slash, no ..)',
      'body: must call QV.register({ mount(ctx, root) })',
    ],
  ],
  [{ commands: Array(17).fill({ id: 'acme.notes.x', title: 'X' }) }, ['commands: more than 16']],
  [
    { contributes: { toolsets: ['/a', 'HTTP:a', []], shells: Array(9).fill({}), views: null } },
    [
      'contributes.toolsets[0]: must be a file next to the package',
      'contributes.toolsets[1]: must be a file next to the package',
      'contributes.toolsets[2]: must be a document or a file name',
      'contributes.shells: more than 8',
      'contributes.views: must be a list',
    ],
  ],
  [
    { contributes: { views: [{ id: 'Main' }, { id: 'a' }, { id: 'a' }, 1] } },
    [
      'contributes.views[0].id: lowercase letters, digits and dashes',
      'contributes.views[1].title: required',
      'contributes.views[1]: needs body or entry',
      'contributes.views[2].id: "a" twice',
      'contributes.views[3]: must be an object',
    ],
  ],
])('a package with %j is refused', (facts, problems) =>
  expect(problemsOf(parsePluginPackage(plugin(facts)))).toEqual(problems),
)

describe('a package that names files', () => {
  const views = [{ id: 'v', title: 'V', entry: 'v.js', icon: 'i' }]
  // The undefined body takes the place of the good one, so the package has nothing but file names
  // to offer.
  const named = plugin({
    body: undefined,
    entry: 'main.js',
    contributes: { toolsets: ['t.json'], shells: ['s.json'], views },
  })
  // `updatedAt` and `share` are there to be followed: the first must be gone from the plugin's
  // shell, the second only from a copy of it.
  const files = {
    'main.js': body,
    'v.js': body,
    's.json': JSON.stringify({ ...shell, updatedAt: 1, meta: { share: 's', a: 1 } }),
    't.json': '{"id":"t"}',
  }
  // A name that is not in the table rejects, like a file that cannot be read.
  const from = (texts: Record<string, string>) => async (name: string) =>
    texts[name] ?? Promise.reject(new Error('gone'))

  test('is refused where the content is needed', () => {
    expect(problemsOf(parsePluginPackage(named, { requireBody: true }))).toEqual([
      'body: required here (resolve entry first)',
      'contributes.toolsets[0]: must be the document itself here (resolve files first)',
      'contributes.shells[0]: must be the document itself here (resolve files first)',
      'contributes.views[0].body: required here (resolve entry first)',
    ])
    // Without `requireBody` the same package is accepted, so `pluginShells` has to report the
    // shell that is still a file name.
    expect(problemsOf(pluginShells(accepted(parsePluginPackage(named))))).toEqual([
      'contributes.shells[0]: the file s.json was not read',
    ])
  })

  test('brings their content, marked as its own', async () => {
    const whole = accepted(await resolvePluginFiles(named, from(files)))
    // Once the files are read, no `entry` may remain, neither at the top nor in a view.
    expect(JSON.stringify(whole)).not.toContain('entry')
    expect(bringsWords(pluginBrings(whole))).toBe('a tool pad, a shell and a view')
    expect(pluginToolSets(whole)).toEqual([{ id: 't', meta: { plugin: 'acme.notes' } }])
    // The view takes its place, `dock`, from the plugin's surface and its icon from itself, and
    // starts without commands.
    expect(viewPackages(whole)).toEqual([
      plugin({
        manifest: {
          id: 'acme.notes.v',
          name: 'Notes: V',
          provides: { surface: { title: 'V', icon: 'i', where: 'dock' } },
        },
        commands: [],
        toolpad: { icon: 'i' },
      }),
    ])
    // The plugin's shell carries the plugin's id and is read-only. The copy loses that mark
    // together with `share`, notes its source in `copyOf`, and can be edited.
    const given = accepted(pluginShells(whole))[0]!
    const copy = duplicateShellDoc(given, 'Mine', 'mine')
    expect(given).toEqual({ ...shell, meta: { share: 's', a: 1, plugin: 'acme.notes' } })
    expect(copy).toEqual({ ...shell, id: 'mine', name: 'Mine', meta: { a: 1, copyOf: 'calls' } })
    expect([given, copy].map(isReadOnlyShell)).toEqual([true, false])
  })

  // The first row fails in four ways at once, two files missing and two unreadable as documents,
  // and all four must be told. In the second row each file is found, but the body read from
  // main.js still has to pass the check for its register call.
  test.each<[Record<string, string>, string[]]>([
    [
      { 's.json': '[]', 't.json': '' },
      [
        'entry: the file main.js is not there',
        'view v: the file v.js is not there',
        'contributes.shells[0]: s.json is not a JSON object',
        'contributes.toolsets[0]: t.json is not valid JSON',
      ],
    ],
    [{ ...files, 'main.js': 'x' }, ['body: must call QV.register({ mount(ctx, root) })']],
  ])('tells all that is wrong with them', async (texts, problems) => {
    expect(problemsOf(await resolvePluginFiles(named, from(texts)))).toEqual(problems)
  })

  test('does not read its entry when it has a body', async () => {
    // The loader knows no files, so asking for main.js would be reported as a missing file. The
    // unused entry is also gone from the result.
    expect(accepted(await resolvePluginFiles(plugin({ entry: 'main.js' }), from({})))).toEqual(
      plugin({ commands: [] }),
    )
  })
})

test("a broken shell is named by its place among a plugin's", () => {
  // The package is accepted with the nameless shell in it, since the shells' own fields are
  // checked only in `pluginShells`. The first shell is good, so the index in the message must be
  // 1.
  const broken = accepted(
    parsePluginPackage(plugin({ contributes: { shells: [shell, { ...shell, name: '' }] } })),
  )
  expect(problemsOf(pluginShells(broken))).toEqual(['contributes.shells[1].name: required'])
})

test('a plugin without contributions has its panel or nothing', () => {
  const none = { panel: false, toolsets: 0, shells: 0, views: 0 }
  // The third case has a panel too, but the phrase leaves it out as soon as there is something
  // else to name.
  expect([none, { ...none, panel: true }, { ...none, panel: true, shells: 2 }].map(bringsWords)).toEqual([
    'nothing to show yet',
    'its own panel',
    '2 shells',
  ])
})

// `constructor` is no template, but every plain object inherits a property of that name, so a
// careless lookup would find a function there.
test.each([...SHELL_TEMPLATES.map(({ id }) => id), 'constructor'])(
  'the template %s gives a shell that reads back unchanged',
  (template) => {
    const made = shellFromTemplate(template, 'Mine', 'mine')
    expect(accepted(parseShellDoc(made))).toEqual(made)
  },
)

// Names are judged by where they would lead as an address: escaped dots count as dots, URL parsers
// drop line breaks and leading blanks, and backslashes can act as slashes. The last name has a
// percent sign that starts no valid escape, which must neither throw nor be refused.
test.each([
  ['\\\\host\\share\\a.json', false],
  ['%2e%2E/a.json', false],
  ['.\n./a.json', false],
  [' //host/a.json', false],
  ['s3://bucket/a.json', false],
  ['shells/my 100%.v2.json', true],
])('the file %j lies next to the package: %s', (name, isNear) => {
  // The entry and the contributed documents must follow the same rule, so each name is tried in
  // both places.
  expect(parsePluginPackage(plugin({ entry: name })).ok).toBe(isNear)
  expect(parsePluginPackage(plugin({ contributes: { shells: [name] } })).ok).toBe(isNear)
})
