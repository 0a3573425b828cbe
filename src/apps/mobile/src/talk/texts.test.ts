import { t } from '../languages/strings'
import { conversation } from '../testing/fakeTalk'
import { noticeText } from './noticeText'
import { openRoom, roomUrl } from './roomPage'
import { searchable, snippetParts } from './searchText'
import { hitStampOf, stampOf, talkRows } from './talkRows'
import { BLANK_TALK, type TalkNotice } from './talkState'

// The emoji takes two UTF-16 units, so the third query is 121 units long. It is dropped whole, as
// half of a surrogate pair would be a broken character.
test.each([
  [' свет ', 'свет'],
  [' ?! ', null],
  [`${'a'.repeat(119)}😀`, 'a'.repeat(119)],
])('the query "%s" is searched as %s', (query, sent) => {
  expect(searchable(query)).toBe(sent)
})

test('a snippet is cut at its marks, without empty parts', () => {
  expect(snippetParts('\u0002a\u0003\u0002b\u0003 c\u0003d')).toEqual([
    { text: 'a', hit: true },
    { text: 'b', hit: true },
    { text: ' c', hit: false },
    { text: 'd', hit: false },
  ])
})

// Plain objects inherit `constructor`, so looking a reason up in a table must not find that one;
// an unknown reason is shown as it came.
test.each<[TalkNotice, string]>([
  [{ kind: 'declined', reason: '' }, 'Declined'],
  [{ kind: 'error', reason: 'room_gone' }, 'The room is closed'],
  [{ kind: 'error', reason: 'constructor' }, 'constructor'],
])('the notice %j reads "%s"', (notice, words) => {
  expect(noticeText(notice, (key) => t(key, 'en'))).toBe(words)
})

test("a room's page names the guest, and one that does not open is told", async () => {
  // Of 60 letters 40 are kept, each encoded as two bytes.
  expect(roomUrl(' a/b ', 'é'.repeat(60))).toMatch(/[^/]\/m\/a%2Fb\?n=(%C3%A9){40}$/)
  expect(roomUrl('r1', ' ')).toMatch(/\/m\/r1$/)
  // The blank id must not reach the opener, or it would use up the one good answer and shift the
  // results.
  const opener = jest.fn().mockResolvedValueOnce(undefined).mockRejectedValueOnce(new Error('no browser'))
  expect(await Promise.all([' ', 'r1', 'r1'].map((id) => openRoom(id, '', opener)))).toEqual([
    false,
    true,
    false,
  ])
})

test('times are told by the calendar day', () => {
  // Only fifteen minutes apart, yet the earlier time reads as a date because midnight lies between
  // them. Both are built from local parts, so the time zone does not matter.
  const [late, early] = [new Date(2026, 2, 4, 23, 50).getTime(), new Date(2026, 2, 5, 0, 5).getTime()]
  expect([stampOf(late, early), stampOf(early, early), stampOf(0, early), hitStampOf(early)]).toEqual([
    '04.03',
    '00:05',
    '',
    '05.03 00:05',
  ])
})

test("rows are found by name or last text, newest first, with the store's counts", () => {
  const conversations = [
    conversation('c1', { lastAt: 1, unread: 4, mentions: 2 }),
    conversation('c2', { kind: 'group', lastAt: 2, lastText: 'Planning', lastFrom: 'me' }),
    conversation('c3', { members: ['me', 'bo'] }),
  ]
  // "Planning" contains "ann", so c2 is found by its last text and c1 by its name in the roster.
  // The store's unread count of 1 wins over the 4 of the conversation.
  const rows = talkRows({
    ...BLANK_TALK,
    conversations: new Map(conversations.map((one) => [one.id, one])),
    selfId: 'me',
    roster: new Map([['ann', 'Ann']]),
    unread: new Map([['c1', 1]]),
    query: ' ANN ',
    labels: { teammate: 'Teammate', group: 'Group', you: 'You' },
  })
  expect(rows).toMatchObject([
    { title: 'Group', preview: 'You: Planning' },
    { title: 'Ann', unread: 1, mentions: 1 },
  ])
})
