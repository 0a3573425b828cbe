/*
 * Checks the mention helpers on plain strings: finding the mention being typed, ranking people for
 * it, inserting the chosen name and marking names in a finished text.
 */
import { insertMention, markMentions, mentionMatches, mentionUnderCaret } from './mentions'

const person = (name: string) => ({ userId: name, name })

test.each([
  ['@', { at: 0, term: '' }],
  ['hi\n@an', { at: 3, term: 'an' }],
  ['ann@example', null],
  ['@an ', null],
  ['@an\n', null],
  ['@a@b', null],
  [`@${'a'.repeat(41)}`, null],
])('at the end of %j stands the mention %j', (text, mention) => {
  expect(mentionUnderCaret(text, text.length)).toEqual(mention)
})

test('names that begin with the term come before those that only hold it', () => {
  // "Jan" holds the term too, but is fifth and falls to the default limit of four.
  const people = ['Bo', 'Dan', 'Hana', 'Ivan', 'Jan', 'anton'].map(person)
  expect(mentionMatches(people, 'AN').map(({ name }) => name)).toEqual(['anton', 'Dan', 'Hana', 'Ivan'])
})

test.each(['a @b', 'a @b c'])(
  'in "%s" one blank follows the inserted name, and the caret stands after it',
  (text) => {
    expect(insertMention(text, 4, { at: 2, term: 'b' }, person('Bo'))).toEqual({
      text: `a @Bo ${text.slice(5)}`,
      caret: 6,
    })
  },
)

test('the longest mentioned name is marked as it was written', () => {
  const roster = new Map(Object.entries({ me: 'Ann', lee: 'Ann Lee', bo: 'Bo' }))
  // "nameless" is not in the roster, so it gives no label; "Bo" is, but his id is not among the
  // mentioned, so his name stays plain.
  expect(markMentions('İ @ann lee@Anna @Bo', ['me', 'lee', 'nameless'], roster, 'me')).toEqual([
    { text: 'İ ', mention: 'none' },
    { text: '@ann lee', mention: 'them' },
    { text: '@Ann', mention: 'me' },
    { text: 'a @Bo', mention: 'none' },
  ])
})
