/*
 * Checks the cards shown beside a conversation: what makes a value a card, what the builders
 * produce, and when a tool result or a Markdown answer becomes a card at all. The builders'
 * results are passed back through the validator and the memo, so a change to a card's shape has to
 * keep all three in step.
 */
import { approvalCard, type CardSession, cardMemo, cardProblem, terminalsCard } from './cards'
import { genericCardOf } from './genericCard'
import { mcpUiCardOf } from './mcpUiCard'

/**
 * Supplies the fields common to all kinds, so that a row spells out only what it is about.
 */
const card = (kind: string, rest: object = {}) => ({ id: 'c', kind, title: '', ...rest })

// Empty strings show which fields must be filled and which need only be text: a label, sid or name
// may be empty, but a card id, an askId or html may not.
test.each([
  [[], 'card is not an object'],
  [card('run', { id: '' }), 'card.id is required'],
  [card('poll'), 'card.kind must be one of terminals, approval, run, mcp-ui, generic'],
  [card('run', { title: undefined }), 'card.title is required'],
  [card('run', { actions: null }), 'card.actions must be an array'],
  [card('run', { actions: [{ id: 'a' }] }), 'every action needs id and label'],
  [card('run', { actions: [{ id: 'a', label: '', mark: 1 }, null] }), 'action.mark must be a string'],
  [card('run'), 'run card needs body.tasks'],
  [card('terminals'), 'terminals card needs body.sessions'],
  [card('terminals', { body: { sessions: [null] } }), 'every session needs sid and name'],
  [
    card('terminals', { body: { sessions: [{ sid: '', name: '' }] } }),
    'session.state must be waiting, working, idle or closed',
  ],
  [card('approval', { body: { askId: '', what: '' } }), 'approval card needs body.askId and body.what'],
  [card('mcp-ui'), 'mcp-ui card needs ui.resourceUri'],
  [
    card('mcp-ui', { ui: { resourceUri: '', html: '' } }),
    'mcp-ui card needs ui.html or ui.serverId to read the resource',
  ],
  [card('generic', { body: { sections: [] } }), 'generic card needs body.sections'],
  [card('generic', { body: { sections: [{ heading: '' }] } }), 'every section needs heading and lines'],
  [card('generic', { body: { sections: [{ heading: '', lines: [] }] } }), null],
])('the problem of %j is %j', (value, problem) => {
  expect(cardProblem(value)).toBe(problem)
})

/**
 * Sids and names carry the position in which a state was given. The list is frozen, so a builder
 * that sorted it in place would throw.
 */
const sessions = (...states: CardSession['state'][]) =>
  Object.freeze(states.map((state, at) => ({ sid: `s${at}`, name: `t${at}`, state })))

// An empty title is kept, as only a missing one is replaced. In the last row the filter removes
// the working session first, so the title is that of an empty list.
test.each([
  [sessions('idle', 'waiting'), {}, '1 waiting for you'],
  [sessions('waiting'), { title: '' }, ''],
  [sessions('idle', 'closed'), {}, '1 terminal running'],
  [sessions('idle', 'working'), {}, '2 terminals running'],
  [sessions('closed'), {}, 'Nothing running'],
  [sessions('working'), { waitingOnly: true }, 'No terminals'],
])('a terminals card is titled by what needs the person most (%#)', (given, options, title) => {
  expect(terminalsCard(given, options).title).toBe(title)
})

const page = { uri: 'ui://map', mimeType: 'text/html;profile=mcp', text: ' <p> ' }
const resultWith = (resource: object) => ({ content: [null, { type: 'resource', resource }] })
const declared = { _meta: { ui: { resourceUri: 'ui://declared' } } }

test('what the builders make is valid, has an id of its own and a memo', () => {
  // The filter narrows the type; a builder that gave null would leave fewer than the five cards
  // expected below.
  const cards = [
    terminalsCard(sessions('closed', 'idle', 'waiting', 'idle')),
    terminalsCard([]),
    approvalCard('a1', 'push', ''),
    mcpUiCardOf('map', declared, { serverId: 'geo' }),
    genericCardOf('# A\na\n# B\nb'),
  ].filter((made) => made !== null)
  expect(cards.map(cardProblem)).toEqual(Array(5).fill(null))
  expect(new Set(cards.map(({ id }) => id)).size).toBe(5)
  // Sessions are listed by state, and t1 stays before t3 because equal states keep their given
  // order.
  expect(cards.map(cardMemo)).toEqual([
    '[showed terminals: t2 waiting, t1 idle, t3 idle, t0 closed]',
    '[showed terminals: none]',
    '[asked approval: push]',
    '[showed UI of map from geo]',
    '[showed card: A / B]',
  ])
})

test("a tool's result gives its page under the address that it declares", () => {
  // The null has to survive as structured content, while the isError of 1 added below is dropped,
  // since only true counts.
  const result = { ...resultWith(page), structuredContent: null }
  expect(mcpUiCardOf('map', ` ${JSON.stringify({ ...result, ...declared, isError: 1 })}`)?.ui).toStrictEqual({
    tool: 'map',
    resourceUri: 'ui://declared',
    html: ' <p> ',
    toolResult: result,
  })
  // A page without a media type is accepted, and its own address serves when none is declared.
  expect(
    mcpUiCardOf('map', resultWith({ ...page, mimeType: undefined }), { serverTitle: 'Geo' }),
  ).toMatchObject({
    title: 'map · Geo',
    ui: { resourceUri: 'ui://map' },
  })
})

// The declared address alone is not enough here, because there is neither a page nor a server to
// read it from.
test.each([
  '[]',
  '{',
  null,
  declared,
  resultWith({ ...page, mimeType: 'text/plain' }),
  resultWith({ ...page, text: ' ' }),
])('the result %j has no interface to show', (result) => expect(mcpUiCardOf('map', result)).toBeNull())

test('an answer in sections loses its markers', () => {
  // The empty heading opens no section. Bold text is a heading only when it fills the line, and
  // '#tag' lacks the space that a heading needs.
  expect(
    genericCardOf('One\r\ntwo\r## Plan ##\n- a\n2) b\n## \n**Risks**:\n**big** one\n#tag')?.body,
  ).toEqual({
    lead: 'One two',
    sections: [
      { heading: 'Plan', lines: ['a', 'b'] },
      { heading: 'Risks', lines: ['**big** one', '#tag'] },
    ],
  })
})

const section = '# A\na\n'
// In turn: too few sections, too many, a lead of three lines, a section without lines, and a code
// fence.
test.each([
  section,
  section.repeat(4),
  `1\n2\n3\n${section.repeat(2)}`,
  `${section}# B`,
  `${section.repeat(2)} ~~~`,
])('the answer %j stays text', (answer) => expect(genericCardOf(answer)).toBeNull())
