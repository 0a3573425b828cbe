/*
 * Keeps a list of shell documents for each person and serves it. A person's list starts with the
 * one document written out here, and a command can put another list in its place; the route then
 * answers with that list.
 */
import type { ShellDoc } from '@corvane/core/shells/shellDoc'
import type { Area } from '../../area'
import { ownerOf, perPerson } from '../../world'

const TEA_HOUSE: ShellDoc = {
  corvane: 'shell',
  version: 2,
  id: 'tea-house',
  name: 'Tea house',
  desc: 'The till, its orders and the day ahead',
  targets: 'both',
  toolpad: {
    tools: [
      { id: 'door:code', kind: 'builtin', name: 'Code', group: null, pinned: true },
      {
        id: 'receipts',
        kind: 'worker',
        name: 'Receipts',
        url: 'https://receipts.corvane.example',
        group: null,
        pinned: false,
      },
    ],
    groups: [],
    order: ['door:code', 'receipts'],
  },
  plugins: [],
  mobile: {
    tools: ['door:code', 'receipts'],
    tiles: [
      { id: 'task', label: 'Start a task', size: 'l', kind: 'action', command: 'new-task' },
      { id: 'till', label: 'The till', kind: 'status', source: 'machine' },
      { id: 'focus', kind: 'status', source: 'focus' },
      { id: 'ask', size: 'm', kind: 'boko' },
    ],
  },
}

/** A person's shells, as a computer would have saved them. */
export function shellDocs() {
  // The list is typed as unknown, so the command can put in entries that are no valid ShellDoc,
  // and the route passes them on without a check.
  const savedOf = perPerson(() => ({ shells: [TEA_HOUSE] as unknown[] }))
  return {
    routes: { 'GET /api/shells': (_, me) => Response.json(savedOf(me)) },
    commands: {
      setShellDocs: (world, shells: unknown[]) => {
        savedOf(ownerOf(world)).shells = shells
      },
    },
  } satisfies Area
}
