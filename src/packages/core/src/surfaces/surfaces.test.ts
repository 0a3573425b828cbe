/*
 * Tests the code and layout checks directly, and the client functions against a fake peer that
 * gives prepared answers and records what was sent.
 */
import { type FakeAnswer, fakePeer } from '../fakePeer'
import { findSurface, installSurface, listSurfaces, removeSurface } from './client'
import { normalizeCode, parseSurface } from './surface'

function service(...answers: FakeAnswer[]) {
  const { transport, sent } = fakePeer(...answers)
  // The doubled slash at the end is deliberate: the addresses expected below have a single one
  // there.
  return { sent, at: { base: 'https://hub.example//', fetchImpl: transport } }
}

// Signs outside the alphabet vanish, so `ilo01` leaves nothing. Surplus signs are not cut off:
// twelve become four, a dash and eight.
test.each([
  ['QRST 7K9M', 'qrst-7k9m'],
  ['ab', 'ab'],
  ['ilo01', ''],
  ['abcd-efgh-jkmn', 'abcd-efghjkmn'],
])('the code "%s" reads "%s"', (typed, code) => expect(normalizeCode(typed)).toBe(code))

/**
 * The padded `id` and the `ord` are there to show that parsing trims the one and drops the other.
 */
const made = { id: ' s ', code: 'QRST7K9M', name: 'Shift', icon: 'form', ord: 3, layout: [] }

// The first flaw is the one reported: with both `icon` and `code` bad, `icon` is named because it
// is checked earlier.
test.each([
  [[], 'not an object'],
  [{ ...made, icon: 7, code: '' }, 'icon is empty'],
  [{ ...made, code: '101' }, 'code is empty'],
  [{ ...made, layout: {} }, 'layout is not an array'],
  [{ ...made, layout: [null] }, 'layout[0] is not an object'],
  [{ ...made, layout: [{ kind: 'text' }, { kind: ' ' }] }, 'layout[1] has no kind'],
])('%j is refused: %s', (value, why) => {
  expect(parseSurface(value)).toEqual({ ok: false, reason: `surface: ${why}` })
})

test('a sound surface comes out trimmed, with its unknown bricks', () => {
  // `toStrictEqual` also rejects keys set to undefined, so `props` that are an array and a blank
  // `source` must be left out altogether.
  expect(parseSurface({ ...made, layout: [{ kind: ' poll ', props: [], source: ' ' }] })).toStrictEqual({
    ok: true,
    surface: { id: 's', code: 'qrst-7k9m', name: 'Shift', icon: 'form', layout: [{ kind: 'poll' }] },
  })
})

test('an install sends the normal code, and a name only when there is one', async () => {
  const { sent, at } = service({ body: { id: 's1' } }, { body: {} })
  expect(await installSurface('QRST 7K9M', ' Mine ', at)).toEqual({ found: true, id: 's1' })
  expect(await installSurface('qrst-7k9m', '  ', at)).toEqual({ found: true })
  await removeSurface('a/b', at)
  expect(sent.map(({ line, body }) => [line, body])).toEqual([
    ['POST https://hub.example/api/surfaces/install', { code: 'qrst-7k9m', name: 'Mine' }],
    ['POST https://hub.example/api/surfaces/install', { code: 'qrst-7k9m' }],
    ['DELETE https://hub.example/api/surfaces/install/a%2Fb', undefined],
  ])
})

test('an unknown code is no failure, and an empty one is not asked for', async () => {
  const { sent, at } = service({ status: 404 })
  for (const code of ['abcd', '10']) {
    expect(await findSurface(code, at)).toEqual({ found: false })
    expect(await installSurface(code, '', at)).toEqual({ found: false })
  }
  // Both requests are for `abcd`, one to find it and one to install it; `10` never reaches the
  // transport.
  expect(sent).toHaveLength(2)
})

// An empty 500 falls back to the status for its message, and the service's `message` wins over its
// `error`. The 404 is a failure here, unlike in `findSurface`.
test.each<[FakeAnswer, object]>([
  ['offline', { name: 'SurfacesOffline', message: 'surface storage is unreachable: Network request failed' }],
  [{ status: 500 }, { name: 'SurfacesRefused', detail: '', message: 'surfaces request refused with 500' }],
  [
    { status: 404, body: { error: 'no', message: 'Not here' } },
    { status: 404, message: 'Not here' },
  ],
])('the answer %j fails the list', async (answer, failure) => {
  await expect(listSurfaces(service(answer).at)).rejects.toMatchObject(failure)
})
