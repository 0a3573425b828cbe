/*
 * Tests the rules for saved faces first as plain functions on records, then through the store with
 * the fake secure storage beneath it. The store tests check that a slow or failed read, or a write
 * from elsewhere, costs no face that was already stored.
 */
import { fakeSecureStore } from '../testing/fakeStores'
import { addFace, EMPTY_FACES, parseFaces, removeFace, wearFace, wornLook } from './savedFaces'

const KEY = 'corvane.faces.v1'
const SMILE = { open: '◕‿◕', shut: '-‿-' }
const OLD = { id: 'f1', open: '^_^', shut: '-_-', createdAt: 1 }
const settled = () => new Promise((resolve) => setTimeout(resolve))

/**
 * A fresh module for each test, as the store holds its record in module variables.
 */
function start(): typeof import('./facesStore') {
  jest.resetModules()
  return require('./facesStore')
}

// Two characters are too few and six too many, and both looks must be equally wide. The last case
// shares only its open eyes with the saved face and is still refused.
test.each([
  ['too narrow', '^^', '--'],
  ['too wide', '\\⌐■_■/', '\\--_-/'],
  ['with a blank', '^ ^', '-_-'],
  ['of two widths', '⌐■_■', '-_-'],
  ['saved already', '^_^', 'x_x'],
])('a look that is %s is refused', (_, open, shut) => {
  const saved = { faces: [OLD], wornId: null }
  // A refusal hands back the very same object, not a copy.
  expect(addFace(saved, { open, shut }, 2)).toBe(saved)
})

test('a face that is removed or unknown is not worn', () => {
  // A face created at 35 is expected to have the id "fz"; the later tests count on it too.
  const worn = wearFace(addFace(EMPTY_FACES, SMILE, 35), 'fz')
  expect(wornLook(worn)).toEqual(SMILE)
  expect(removeFace(worn, 'fz')).toEqual(EMPTY_FACES)
  expect(wearFace(worn, 'nobody').wornId).toBeNull()
})

test('a stored record is repaired: bad entries go, then all beyond the limit', () => {
  const faces = Array.from({ length: 50 }, (_, n) => ({ id: `f${n}`, ...SMILE, other: 1 }))
  // The null and the one-character face go first, then f0 to f47 fill the 48 places. The worn f48
  // is cut off, so nothing is worn.
  const read = parseFaces(JSON.stringify({ faces: [null, { ...OLD, open: '^' }, ...faces], wornId: 'f48' }))
  expect([read.faces.length, read.faces[0], read.wornId]).toEqual([
    48,
    { id: 'f0', ...SMILE, createdAt: 0 },
    null,
  ])
  for (const text of [null, '', '{', 'null']) expect(parseFaces(text)).toEqual(EMPTY_FACES)
})

test.each(['is slow', 'fails at first'])('no stored face is lost when the read %s', async (trouble) => {
  const stored = JSON.stringify({ faces: [OLD], wornId: null })
  fakeSecureStore.kept.set(KEY, stored)
  const { useFaces, loadFaces } = start()
  const release = trouble === 'is slow' ? fakeSecureStore.hold('read') : () => fakeSecureStore.failing.clear()
  if (trouble !== 'is slow') fakeSecureStore.failing.add('read')
  void loadFaces()
  await settled()
  useFaces.getState().save(SMILE, 35)
  await settled()
  // The new face must wait: writing it before the old ones are read would wipe them out.
  expect(fakeSecureStore.kept.get(KEY)).toBe(stored)

  release()
  // This next change also brings the waiting save to the storage, with the new face in front of
  // the old one.
  useFaces.getState().wear('fz')
  await settled()
  expect(fakeSecureStore.kept.get(KEY)).toBe(
    JSON.stringify({ faces: [{ id: 'fz', ...SMILE, createdAt: 35 }, OLD], wornId: 'fz' }),
  )
})

test('a face that another tab has saved meanwhile stays', async () => {
  const { useFaces, loadFaces } = start()
  await loadFaces()
  // Written behind the store's back after its load, so the save has to read again before it adds.
  fakeSecureStore.kept.set(KEY, JSON.stringify({ faces: [OLD], wornId: null }))
  useFaces.getState().save(SMILE, 35)
  await settled()
  expect(useFaces.getState().faces.map(({ id }) => id)).toEqual(['fz', 'f1'])
  expect(parseFaces(fakeSecureStore.kept.get(KEY)!).faces).toEqual(useFaces.getState().faces)
})
