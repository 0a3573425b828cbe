/*
 * Checks how an overlong Cyrillic name is cut: 304 characters become 146 underscores and ".pdf".
 */
import { safeFileName } from './localFile'

test('a name too long for a file system leaves room for an id, and keeps its type', () => {
  const name = safeFileName(`${'план '.repeat(60)}.pdf`)
  expect(name.length).toBeLessThan(200)
  expect(name).toMatch(/^_+\.pdf$/)
})
