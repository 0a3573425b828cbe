/*
 * Checks the marks file and the mark helpers: reading with errors for single lines, writing and
 * reading back, merging notes into the marks of the code, and the ids and the listing. Expected
 * values are written out in full, so the order of marks, errors and listed lines is checked as
 * well.
 */
import { canOfRole, describeMarks, draftMarkId, duplicateMarkIds, type MarkNote, mergeMarks } from './marks'
import { parseMarksYaml, serializeMarksYaml } from './marksFile'

const notesOf = (notes: Record<string, MarkNote>) => new Map(Object.entries(notes))

test('a bad line costs that line, and a refused head its fields too', () => {
  // The second `rail.files:` adds `when` to the first block rather than replacing it. `Rail:` is
  // refused, and so the field under it is reported too.
  const lines = [
    '  what: early',
    'rail.files:',
    '\twhat: Files # all',
    `  can: "open", read, open`,
    '  can: [read',
    '  colour: red',
    'Rail:',
    '  what: lost',
    'constructor :',
    "  when: 'it''s on'",
    '  sel: "a\\q"',
    'a.b: c',
    '  # a comment',
    'rail.files:',
    '  when: "a\\nb"',
  ]
  const { notes, errors } = parseMarksYaml(lines.join('\r\n'))
  expect([...notes]).toEqual([
    ['rail.files', { what: 'Files # all', can: ['open', 'read'], when: 'a\nb' }],
    ['constructor', { when: "it's on", sel: 'a\\q' }],
  ])
  expect(errors).toEqual([
    'line 1: cannot read "what: early"',
    'line 5: can must be a list of read, open, click, fill',
    'line 6: unknown key "colour" (what, when, can, surface, sel)',
    'line 7: "Rail" is not a mark id (area.thing, lowercase)',
    'line 8: cannot read "what: lost"',
    'line 12: "a.b" must open a block, not carry a value',
  ])
})

test('what is written reads back the same, also a mark that allows nothing', () => {
  const kept = notesOf({ b: { sel: '#b', can: [], what: 'Да "1"\n\u2028' }, a: { can: ['read', 'fill'] } })
  // `empty` has neither words nor permissions and leaves no block, while the empty `can` of `b` is
  // written as `[]` and survives.
  const yaml = serializeMarksYaml(new Map([...kept, ['empty', { what: '', can: [] }]]))
  // The first four lines of the output are skipped; the blocks then follow in id order, not in the
  // order of the map.
  expect(yaml.split('\n').slice(4)).toEqual([
    '',
    'a:',
    '  can: [read, fill]',
    '',
    'b:',
    '  what: "Да \\"1\\"\\n\u2028"',
    '  can: []',
    '  sel: "#b"',
    '',
  ])
  expect(parseMarksYaml(yaml)).toEqual({ notes: kept, errors: [] })
})

test('a note rewords a code mark, and adds a mark only with a selector and words', () => {
  // The blank `what` keeps `Run`, and `can` and `sel` of the note do not reach the code mark. `a`
  // gets `read` by default, but the empty list of `z` stays empty.
  const code = { id: 'run', what: 'Run', can: [], surface: 'code', own: 1 }
  const notes = notesOf({
    z: { what: 'Z', sel: '#z', can: [] },
    run: { what: ' ', when: ' always ', can: ['click'], sel: '#run' },
    a: { what: 'A', sel: '#a' },
    unplaced: { what: 'U' },
    Bad: { what: 'B', sel: '#b' },
  })
  expect(mergeMarks([code], notes)).toStrictEqual([
    { ...code, when: 'always', source: 'code' },
    { id: 'a', what: 'A', can: ['read'], surface: 'page', sel: '#a', source: 'file' },
    { id: 'z', what: 'Z', can: [], surface: 'page', sel: '#z', source: 'file' },
  ])
})

test('repeated ids are named once, by their second appearance', () => {
  // The second `b` comes before the second `a`, and the third `a` adds nothing.
  expect(duplicateMarkIds([...'abbaac'].map((id) => ({ id })))).toEqual(['b', 'a'])
})

test.each([
  ['Settings', 'button', ' Save changes!', 'settings.button.save-changes'],
  ['Settings', 'button', 'Сохранить', 'settings.button-3'],
  ['', '', '', 'page.thing-3'],
])('the draft for %j, %j and %j is %s', (surface, role, label, id) => {
  // With `n` at 2, a label without Latin letters or digits ends in `-3`.
  expect(draftMarkId(surface, role, label, 2)).toBe(id)
})

test('the listing puts what is on screen first', () => {
  expect(describeMarks([])).toBe('no marks on this page')
  expect(
    describeMarks([
      { id: 'a', what: 'A', can: [], visible: false },
      { id: 'b', what: 'B', when: 'now', can: canOfRole('tab'), visible: true, action: 'b.go' },
    ]),
  ).toBe('b [visible] B | when: now | can: read,click | action: b.go\na [not on screen] A | can: nothing')
})
