/*
 * Checks how a picked asset becomes an image or a named problem, and how dictated words and their
 * errors change the composer's draft and note.
 */
import { appendDictation, assetToImage, dictationNote, type ImageAsset, MAX_IMAGE_B64 } from './attachments'

// `IMG.JPG?x=1.png` must give JPEG: the query is cut off before the extension is read, and case is
// ignored.
test.each<[string, Partial<ImageAsset>, string]>([
  ['a capital extension', { base64: 'A', fileName: 'IMG.JPG?x=1.png' }, 'image/jpeg'],
  ['a misspelt type', { base64: 'A', mimeType: 'image/JPG' }, 'image/jpeg'],
  ['a data address', { uri: 'data:image/webp;base64,AA\nAA' }, 'image/webp'],
  ['another type', { base64: 'A', mimeType: 'image/heic' }, 'image_type'],
  ['no data', {}, 'image_unreadable'],
  ['the largest size', { base64: 'A'.repeat(MAX_IMAGE_B64) }, 'image/png'],
  ['one character more', { base64: 'A'.repeat(MAX_IMAGE_B64 + 1) }, 'image_too_big'],
])('a picture with %s', (_, asset, outcome) => {
  // Rows without a type of their own get PNG from this address, so `no data` passes the type check
  // and fails on its bytes.
  const image = assetToImage({ uri: 'file:///a.png', ...asset })
  expect(typeof image === 'string' ? image : image.mime).toBe(outcome)
})

test('dictation adds to the draft, and its error clears only its own note', () => {
  expect([appendDictation('a  ', ' b '), appendDictation('a  ', ' '), appendDictation(' ', 'b')]).toEqual([
    'a b',
    'a  ',
    'b',
  ])
  expect([
    dictationNote('x', '', 'new'),
    dictationNote('old', 'old', ''),
    dictationNote('x', 'old', ''),
  ]).toEqual(['new', null, 'x'])
})
