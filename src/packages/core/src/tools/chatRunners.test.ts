/*
 * Checks the four chat runners on refused calls, on values exactly at their limits and on the
 * cleaning of their input. One table covers the refusals, and separate tests cover what each
 * runner returns on success. The expected ids are written out as literals, so a change to the hash
 * or to its key fails here.
 */
import { runCreateArtifact, runCreatePlugin, runOfferChoices, runShowBlocks } from './chatRunners'

const times = (count: number, item: unknown) => Array(count).fill(item)
const chip = { label: ' Yes ', prompt: ' Go on ' }
const body = 'QV.register({})'
/**
 * The letter takes two bytes in UTF-8, so 32768 of them make 65536 bytes. A limit that counted
 * characters would let twice as much through, and the cases built on this text would fail.
 */
const fullText = 'я'.repeat(32768)

// Sizes just over the limit are exact: one more full stop gives 65537 bytes, and the 15 bytes of
// body with a full markup give 65551. The null entry among the blocks shows that a non-object item
// is reported as a card without a name.
test.each([
  [runShowBlocks, null, 'blocks обязателен'],
  [runShowBlocks, { blocks: times(7, { name: 'a' }) }, '7 карточек, предел 6'],
  [runShowBlocks, { blocks: [{ name: 'a' }, null] }, 'должно быть name'],
  [runOfferChoices, { items: [chip] }, 'нужно 2–4 варианта'],
  [runOfferChoices, { items: times(5, chip) }, '5 вариантов, предел 4'],
  [runOfferChoices, { items: [chip, { label: 'No', prompt: ' ' }] }, 'нужны label и prompt'],
  [runCreateArtifact, 'title', 'title обязателен'],
  [runCreateArtifact, { title: 'A' }, 'text обязателен'],
  [runCreateArtifact, { title: 'A', text: '', media: ' application/X-PDF ' }, "media 'application/X-PDF' не"],
  [runCreateArtifact, { title: 'A', text: `${fullText}.` }, 'документ 65537 байт'],
  [runCreatePlugin, { manifest: [], body }, 'manifest должен быть объектом'],
  [runCreatePlugin, { manifest: {}, body: ' ' }, 'body пустой'],
  [runCreatePlugin, { manifest: {}, body: 'export default {}' }, 'обязано звать QV.register'],
  [runCreatePlugin, { manifest: {}, body, ui: fullText }, 'плагин 65551 байт'],
])('a bad call gives the model a reason and shows nothing (%#)', (run, args, reason) => {
  // The strict comparison also proves that a refusal has no events or artifact key, not even an
  // undefined one.
  expect(run(args)).toStrictEqual({ result: expect.stringContaining(reason), isError: true })
})

test('block cards have stable ids, and of duplicates the first stays', () => {
  // Six cards are just within the limit. The first loses its blank category, its side 'Pure' in
  // the wrong case and its draft given as a string. The next four differ from it only in draft,
  // which is not part of the id, so they are dropped.
  const { result, events } = runShowBlocks({
    blocks: [
      { name: ' abc ', category: ' ', side: 'Pure', draft: 'true' },
      ...times(4, { name: 'abc', draft: true }),
      { name: 'abc', category: ' ai ', side: 'effect', draft: true },
    ],
  })
  expect(result).toMatch(/^2 карточек/)
  const blocks = [
    { id: 'blk-0f11ab4b', name: 'abc' },
    {
      id: expect.stringMatching(/^blk-[0-9a-f]{8}$/),
      name: 'abc',
      category: 'ai',
      side: 'effect',
      draft: true,
    },
  ]
  expect(events).toStrictEqual([{ type: 'suggest', blocks }])
})

test('chips are trimmed and numbered', () => {
  const items = ['ch-0', 'ch-1', 'ch-2', 'ch-3'].map((id) => ({ id, label: 'Yes', prompt: 'Go on' }))
  expect(runOfferChoices({ items: times(4, chip) }).events).toEqual([{ type: 'choices', items }])
})

test('a document may be empty or fill the limit, and its id comes of title and text', () => {
  // Empty text is a valid document, unlike a missing one. The media type loses its spaces,
  // capitals and charset parameter.
  expect(runCreateArtifact({ title: ' я ', text: '', media: ' TEXT/HTML; charset=utf-8 ' })).toStrictEqual({
    result: expect.stringContaining('«я» (text/html, 0 байт)'),
    artifact: { id: 'art-0059f894', title: 'я', media: 'text/html', text: '', size: 0 },
  })
  expect(runCreateArtifact({ title: 'A', text: fullText }).artifact).toMatchObject({
    media: 'text/markdown',
    size: 65536,
  })
})

test('a plugin draft comes as it was written, without an empty markup', () => {
  // The space before the body survives, as the source is not trimmed, while the empty ui leaves no
  // key. Without a name in the manifest the message falls back to a general word.
  expect(runCreatePlugin({ manifest: { id: 'me.x' }, body: ` ${body}`, ui: '' })).toStrictEqual({
    result: expect.stringContaining('«плагин»'),
    events: [{ type: 'plugin', draft: { manifest: { id: 'me.x' }, body: ` ${body}` } }],
  })
})
