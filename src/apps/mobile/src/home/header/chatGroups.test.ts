/*
 * Checks the grouping, filtering and searching of chatGroups with a table of cases, each group
 * written out as one line of text.
 */
import type { ChatRecord } from '../../chat/history'
import { chatGroups, type ProjectFilter } from './chatGroups'

const projects = [{ id: 'p', title: 'Trip' }]
/**
 * Lost names a project that is not in the list, and comes first here although its group must come
 * last.
 */
const chats = [
  ['Lost', 'deleted'],
  ['Hotels', 'p'],
  ['Loose', null],
  ['Flights', 'p'],
].map(([title, projectId]) => ({ title, projectId }) as ChatRecord)

// " TRIP " matches through the project's title, with case and outer spaces ignored; no chat title
// contains it.
test.each<[ProjectFilter, string, string[]]>([
  ['all', '', ['none: Loose', 'Trip: Hotels,Flights', 'gone: Lost']],
  ['all', ' TRIP ', ['Trip: Hotels,Flights']],
  [{ projectId: null }, 'lo', ['none: Loose']],
  [{ projectId: 'p' }, 'lo', []],
])('the filter %j with the search %j', (filter, search, expected) => {
  const groups = chatGroups(chats, projects, filter, search).map(
    ({ project, chats }) =>
      `${typeof project === 'string' ? project : project.title}: ${chats.map(({ title }) => title)}`,
  )
  expect(groups).toEqual(expected)
})
