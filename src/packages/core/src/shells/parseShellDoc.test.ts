/*
 * Pins down what the reader of shell documents accepts, what it completes or drops, and the exact
 * wording and order of its problems. Small builders make a valid document, and each case overrides
 * the fields it is about. The last tests cover the upgrade from version 1 and check that newly
 * made shells pass through the reader unchanged.
 */
import { parseShellDoc, upgradeShellDoc } from './parseShellDoc'
import { newShellDoc, shellSlug } from './shellDoc'

/**
 * Leaves out `group` and `pinned`, which the reader has to fill in.
 */
const tool = (id: string, fields: object = {}) => ({ id, kind: 'builtin', name: 'Tool', ...fields })
/**
 * The given fields come last and replace the valid ones, so `id: undefined` takes the id away.
 */
const doc = (fields: object) => ({
  corvane: 'shell',
  version: 2,
  id: 'mine',
  name: 'Mine',
  toolpad: { tools: [tool('board')] },
  ...fields,
})
/**
 * Gives no `targets`, so these documents are for the desktop, and yet their tiles are checked.
 */
const tiles = (...list: unknown[]) => ({ mobile: { tiles: list } })

test('a document comes out trimmed, completed and in the order of its format', () => {
  // The fields are out of order on purpose, with an unknown one, repeats and blanks among them.
  const read = parseShellDoc(
    doc({
      stranger: 1,
      mobile: {
        tiles: [{ kind: 'action', command: 'todo', size: 'l', label: ' Go ', id: 't' }],
        tools: ['b', 'b'],
      },
      plugins: ['acme.notes', 'acme.notes'],
      dock: { tabs: ['vim', 'vim'] },
      panel: null,
      desc: '  ',
      targets: 'both',
      toolpad: {
        tools: [tool('a', { group: 'g', url: 'x' }), tool('b')],
        groups: [{ id: 'g', name: 'G' }],
        order: ['div', 'div'],
      },
    }),
  )
  // Compared as text because `toEqual` ignores the order of keys. In `order` both dividers stay,
  // then the unlisted group `g` and the ungrouped tool `b` are added; `a` is not, since it sits in
  // `g`. A null `panel` is kept, while the blank `desc` disappears.
  expect(JSON.stringify(read.ok && read.value)).toBe(
    JSON.stringify({
      corvane: 'shell',
      version: 2,
      id: 'mine',
      name: 'Mine',
      targets: 'both',
      toolpad: {
        tools: [tool('a', { group: 'g', pinned: false }), tool('b', { group: null, pinned: false })],
        groups: [{ id: 'g', name: 'G', collapsed: false }],
        order: ['div', 'div', 'g', 'b'],
      },
      panel: null,
      dock: { tabs: ['vim'], open: true },
      plugins: ['acme.notes'],
      mobile: { tools: ['b'], tiles: [{ id: 't', label: 'Go', size: 'l', kind: 'action', command: 'todo' }] },
    }),
  )
})

// A wrong format or version stops the reading, so those rows expect one problem although `version:
// 9` is wrong as well. The other rows gather several. Some problems follow from others: a tool
// without a name is not kept, so the phone part that names it finds no such tool and ends up
// empty. An array as `mobile` gives no part, so it is also reported as missing for `both`. 25
// tiles are one over the limit and give a single note.
test.each([
  [{ corvane: 'other', version: 9 }, ['corvane: must be "shell" (this is not a Corvane shell file)']],
  [
    { version: { toString: 1 } },
    ['version: {"toString":1} is not read here; this build reads version 2 (and 1 through upgradeShellDoc)'],
  ],
  [
    {
      updatedAt: '1',
      meta: null,
      plugins: ['notes'],
      targets: 'web',
      icon: 'a\tb',
      name: ' ',
      id: undefined,
    },
    [
      'id: lowercase letters, digits and dashes, 1 to 32 (got undefined)',
      'name: must not be empty',
      'icon: has control characters',
      'targets: must be one of desktop, mobile, both (got "web")',
      'plugins[0]: a plugin id has a namespace, like acme.notes (got "notes")',
      'meta: must be an object',
      'updatedAt: must be a number',
    ],
  ],
  [
    { id: 'new', toolpad: {} },
    ['id: "new" is reserved (plugins, base, ide, design, office, new)', 'toolpad.tools: must be a list'],
  ],
  [
    { dock: { tabs: ['chat'], open: 1, active: 'vim' } },
    ['dock.open: must be true or false', 'dock.active: "vim" is not one of dock.tabs'],
  ],
  [
    {
      toolpad: {
        groups: [{ id: 'g', name: 'G' }],
        tools: [
          tool('g'),
          tool('a', { kind: 'link', url: 'ftp://x', group: 'h' }),
          tool('notes', { kind: 'app' }),
          [],
        ],
        order: ['a', 'a', 'z', 1],
      },
    },
    [
      'toolpad.tools[0].id: "g" is listed twice',
      'toolpad.tools[1].url: must start with http:// or https://',
      'toolpad.tools[1].group: "h" is not a group of this toolpad',
      'toolpad.tools[2].id: an app tool is addressed app:<pluginId>',
      'toolpad.tools[3]: must be an object',
      'toolpad.order[1]: "a" is listed twice',
      'toolpad.order[2]: "z" is neither a tool nor a group',
      'toolpad.order[3]: must be a key',
    ],
  ],
  [
    { toolpad: { tools: [tool('a', { name: '' })] }, mobile: { tools: ['a'] } },
    [
      'toolpad.tools[0].name: required',
      'mobile.tools[0]: "a" is not a tool of this toolpad',
      'mobile: needs at least one tool or one tile',
    ],
  ],
  [
    { targets: 'both', mobile: [] },
    ['mobile: must be an object with tools and tiles', 'mobile: required when targets is both'],
  ],
  [
    tiles(
      { id: 'a', kind: 'clock' },
      { id: 'a', kind: 'status' },
      { id: 'a', kind: 'action' },
      { id: 'b', kind: 'action', label: 'B', size: 'xl', tool: 'x' },
    ),
    [
      'mobile.tiles[0].kind: must be one of action, status, boko, machine (got "clock")',
      'mobile.tiles[1].source: required',
      'mobile.tiles[2].id: "a" is listed twice',
      'mobile.tiles[2].label: required',
      'mobile.tiles[2]: an action tile needs a tool or a command',
      'mobile.tiles[3].size: must be one of s, m, l (got "xl")',
      'mobile.tiles[3].tool: "x" is not a tool of this toolpad',
    ],
  ],
  [
    tiles(...Array.from({ length: 25 }, (_, n) => ({ id: `t${n}`, kind: 'machine' }))),
    ['mobile.tiles: more than 24 tiles'],
  ],
])('all problems come at once, in the order of the fields: %#', (fields, problems) => {
  // The whole list is compared, so an extra, missing or moved problem fails the case.
  expect(parseShellDoc(doc(fields))).toEqual({ ok: false, problems })
})

test('of version 1 only the rail is carried over', () => {
  // The old name is there to show that it is not taken over.
  const old = JSON.stringify({ corvane: 'shell', version: 1, name: 'Old', rail: { tools: [tool('a')] } })
  // The id is the slug of the fallback name, and the order is completed from the tools of the
  // rail.
  expect(upgradeShellDoc(old)).toMatchObject({
    value: { id: 'imported-shell', name: 'Imported shell', targets: 'desktop', toolpad: { order: ['a'] } },
  })
  // Only the beginning is compared, as the rest is the JavaScript engine's own message.
  expect(upgradeShellDoc('{')).toEqual({ ok: false, problems: [expect.stringMatching(/^not valid JSON: /)] })
})

// `IDE` becomes `ide`, which is reserved, hence the prefix. A name without Latin letters or digits
// leaves nothing, so the fallback is used. In the last row the cut at 32 characters falls just
// after the dash, which is then removed, leaving 31.
test.each([
  ['IDE', 'my-ide'],
  [' -My  tea, house! ', 'my-tea-house'],
  ['Чай', 'shell'],
  [`${'a'.repeat(31)} b`, 'a'.repeat(31)],
])('a new shell named "%s" is one that the reader takes', (name, id) => {
  expect(shellSlug(name)).toBe(id)
  // Equality with a fresh document shows that the reader has nothing to trim or complete in it.
  expect(parseShellDoc(newShellDoc(name))).toEqual({ ok: true, value: newShellDoc(name) })
})
