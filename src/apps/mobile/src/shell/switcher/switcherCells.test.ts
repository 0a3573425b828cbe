/*
 * Runs switcherCells through a small helper that fills in a signed-in person with an online
 * machine and empty lists, so a test names just the inputs it changes. The cells come back as
 * lookups by key and by group, which keeps the checks apart from the order of the whole list.
 * Labels are read in English.
 */
import { t } from '../../languages/strings'
import { switcherCells } from './switcherCells'

type Offer = Parameters<typeof switcherCells>[0]

/**
 * The changes are spread last and so win over the defaults, even when a value is null.
 */
const offer = (changes: Partial<Offer> = {}) => {
  const cells = switcherCells({
    t: (key) => t(key, 'en'),
    signedIn: true,
    machine: 'online',
    approvals: 0,
    surfaces: [],
    workspaces: [],
    ...changes,
  })
  return {
    get: (key: string) => cells.find((cell) => cell.key === key),
    keysOf: (group: string) => cells.filter((cell) => cell.group === group).map(({ key }) => key),
  }
}

test('signed out, there are no places of one’s own, and the canvas plays a demo', () => {
  const cells = offer({ signedIn: false, machine: null })
  expect([...cells.keysOf('own'), ...cells.keysOf('repos')]).toEqual([])
  expect(cells.get('canvas')?.demo).toBe(true)
  expect(cells.get('machine')?.hint).toBe('pair a machine, see what it can do')
})

test('the selected machine says how it is, and ends the demo', () => {
  const cells = offer({ approvals: 3 })
  expect(cells.get('machine')?.hint).toBe('online')
  expect(cells.get('canvas')?.demo).toBe(false)
  expect(cells.get('zavivedod')?.badge).toBe(3)
  expect(cells.keysOf('own')).toEqual(['own:add'])
})

test.each([
  [{ id: 'web app', branch: 'Main', dirty: true }, 'Main · uncommitted changes', ['web app', 'main']],
  [{ id: 'api', branch: 'dev' }, 'dev', ['api', 'dev']],
  [{ id: 'api' }, '', ['api']],
])('a workspace like %j says "%s"', (workspace, hint, keywords) => {
  // The key holds the raw id, while the link has to escape it: "web app" becomes "web%20app".
  const cell = offer({ workspaces: [workspace] }).get(`ws:${workspace.id}`)
  expect(cell).toMatchObject({ label: workspace.id, hint, keywords })
  expect(cell?.href).toBe(`/files?ws=${encodeURIComponent(workspace.id)}`)
})
