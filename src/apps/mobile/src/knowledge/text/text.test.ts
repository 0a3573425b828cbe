/*
 * Runs the text pipeline from raw bytes to passages: decoding, HTML, zip and book reading, then
 * cutting into labelled chunks. Most inputs are built in memory, with `zipSync` making the
 * archives that the reader under test must open. Several are very large, to cross piece borders or
 * to show that hostile input still ends.
 */
import { strToU8, zipSync } from 'fflate'
import { chunkLabel, chunkSections, cleanText, sectionsFromMarkdown } from './chunks'
import { decodeText, utf8 } from './decode'
import { parseEpub } from './epub'
import { htmlToText } from './html'
import { zipEntries, zipRead } from './zip'

/**
 * One repeat is 26 bytes with characters of one to four bytes, so the cuts of 8192 bytes drift
 * through it. The third would fall inside the hedgehog and moves to its end; the fifth piece then
 * begins exactly at U+FEFF, which must survive there.
 */
const LONG = 'Ёж 🦔 и\ufeff hedgehog. '.repeat(5000)

describe('decoding', () => {
  // Up to two broken characters are forgiven in a short text. The third case has six, so it is
  // read as Windows-1251. The odd last byte of the fourth is half a character and is dropped.
  test.each([
    ['drops a byte-order mark', strToU8('\ufeffчай'), 'чай'],
    ['forgives two stray bytes', Uint8Array.of(97, 0x80, 98, 0x80), 'a\ufffdb\ufffd'],
    ['falls back to Windows-1251', Uint8Array.of(0xa8, 0xe6, 32, 0xb9, 32, 0xb8, 0xc0, 0xff), 'Ёж № ёАя'],
    [
      'reads two-byte characters, the lower byte first',
      Uint8Array.of(0xff, 0xfe, 0x47, 0x04, 33, 0, 9),
      'ч!',
    ],
    ['and the higher one first', Uint8Array.of(0xfe, 0xff, 0x04, 0x47, 0, 33), 'ч!'],
    ['cuts no character of a long text', strToU8(LONG), LONG],
  ])('%s', (_, bytes, text) => expect(decodeText(bytes)).toBe(text))

  test('does without a decoder of the platform', () => {
    const bytes = strToU8(LONG)
    // A throwing `decode` forces the decoder written by hand. It is restored before the
    // expectation, so a failure cannot leave the stub in place for later tests.
    const decode = jest.spyOn(TextDecoder.prototype, 'decode').mockImplementation(() => {
      throw new Error('not here')
    })
    const decoded = [utf8(bytes), utf8(Uint8Array.of(0x80, 97, 0xe2, 98))]
    decode.mockRestore()
    expect(decoded).toEqual([LONG, '\ufffda\ufffdb'])
  })
})

// `<header>` must not count as `<head>`, and a `<br>` with attributes is removed without a line
// break. Entities are decoded once, so "&AMP;lt;" ends as "&lt;"; code 0, codes past U+10FFFF and
// unknown names stay as written.
test.each([
  ['<HEAD><title>x</title></head><header>a</header><style>p{}</style>b', 'ab'],
  ['a<br>b<BR />c<br class="x">d</p>e', 'a\nb\ncd\n\ne'],
  ['&AMP;lt; &#x41;&#66; &#0;&#x110000; &copy; &constructor;', '&lt; AB &#0;&#x110000; &copy; &constructor;'],
  ['<script>never closed, 1 < 2', 'never closed, 1 < 2'],
])('HTML %s becomes text', (html, text) => expect(htmlToText(html)).toBe(text))

test('long texts lose nothing where their pieces meet, and hostile ones end', () => {
  expect(htmlToText('<i class="a">x&amp;</i>y&#33;'.repeat(20_000))).toBe('x&y!'.repeat(20_000))
  expect(cleanText('a \t\u00a0 \r\n\r\n\r\nb  '.repeat(20_000))).toBe('a\n\nb '.repeat(20_000).trim())
  // Seven characters, 200,000 times. The first search for a closing tag fails and is remembered,
  // which spares the others a search to the end; with no ">" nothing is removed.
  expect(htmlToText('<style '.repeat(200_000))).toHaveLength(1_400_000)
})

describe('a book', () => {
  // The spine order is c, b, lost, a. The cover holds no text and "lost" has no item, so two
  // sections remain. The second file has no heading and takes its name from `<title>`.
  const files = {
    'META-INF/container.xml': '<rootfiles><rootfile full-path="OPS/pack/book.opf"/></rootfiles>',
    'OPS/pack/book.opf': `<dc:title id="t"> Tea &amp; <i>Time</i> </dc:title>
      <item id="a" href="../text/one%20a.html#top"/><item href='./two.html' id='b'/><item id="c" href="cover.html"/>
      <itemref idref="c"/><itemref idref="b" linear="no"/><itemref idref="lost"/><itemref idref="a"/>`,
    'OPS/text/one a.html': '<body class="x"><h2>Pots <b>&amp;</b>\n cups</h2><p>Warm them.</p></body>',
    'OPS/pack/two.html': '<head><title>Water</title></head><p>Boil it.</p>',
    'OPS/pack/cover.html': '<body><img src="cover.png"/></body>',
  }
  const zipped = (texts: Record<string, string>, level: 0 | 6 = 6) =>
    zipSync(Object.fromEntries(Object.entries(texts).map(([name, text]) => [name, strToU8(text)])), { level })
  const { 'META-INF/container.xml': _, ...bare } = files

  test.each([
    ['deflated', zipped(files)],
    ['stored', zipped(files, 0)],
    ['without a container', zipped(bare)],
    ['with a comment', Uint8Array.of(...zipped(files), ...strToU8('a comment'))],
  ])('is read in the order of its spine: %s', (_how, zip) => {
    expect(parseEpub(zip)).toEqual({
      title: 'Tea & Time',
      sections: [
        { title: 'Water', text: 'Boil it.\n\n' },
        { title: 'Pots & cups', text: 'Pots &\n cups\n\nWarm them.\n\n' },
      ],
    })
  })

  test('with prefixed tags, a bare "%" in a name and a chapter listed again and again', () => {
    // "100%.html" is no valid escape and must be kept as written. The 200,000 listings must come
    // down to one section.
    const book = `<opf:item id="a" href="100%.html"/>${'<opf:itemref idref="a"/>'.repeat(200_000)}`
    const zip = zipped({ 'a.opf': book, '100%.html': '<p>All of it.</p>' })
    expect(parseEpub(zip).sections).toEqual([{ title: '', text: 'All of it.\n\n' }])
  })

  // Cutting the tail loses the end record. Cutting ten bytes off the front keeps it, but the
  // directory no longer lies at the offset it gives. Zeroing four bytes wipes the first local
  // signature.
  test.each([
    [new Uint8Array(), 'not a zip'],
    [zipped(files).subarray(0, 500), 'not a zip'],
    [zipped(files).subarray(10), 'broken zip directory'],
    [zipped(files).fill(0, 0, 4), 'broken zip entry'],
    [zipped({ 'word/document.xml': 'x' }), 'no package'],
  ])('that is cut or foreign is refused (%#)', (zip, message) =>
    expect(() => parseEpub(zip)).toThrow(message),
  )

  test('fails at an entry that is cut, packed another way, or unpacks beyond the limit', () => {
    const zip = zipped({ a: LONG })
    const entry = zipEntries(zip).get('a')!
    expect(() => zipRead(zip, { ...entry, compressedSize: 50 })).toThrow()
    expect(() => zipRead(zip, { ...entry, method: 12 })).toThrow('unsupported zip method')
    expect(() => zipRead(zip, entry, 1000)).toThrow('unpacks to too much')
  })
})

describe('passages', () => {
  const cut = (text: string) => chunkSections([{ title: '', text }])
  const x = (count: number) => 'x'.repeat(count)

  // The 2000 characters come back as 2300 because neighbours share 150 at each of the two cuts. In
  // the last case the sentence ends at 301, too early in a window of 800, so the cut ignores it.
  test.each([
    ['whole up to 800', x(800), [800]],
    ['anywhere without a blank', x(2000), [800, 800, 700]],
    ['at a blank line before a sentence', `${x(500)}\n\n${x(100)}. ${x(300)}`, [500, 552]],
    ['at a sentence before a word', `${x(500)}… ${x(100)} ${x(300)}`, [501, 552]],
    ['not in the first half', `${x(300)}. ${x(600)}`, [800, 252]],
  ])('are cut %s', (_, text, lengths) => expect(cut(text).map((chunk) => chunk.text.length)).toEqual(lengths))

  test('overlap, and begin and end with whole words', () => {
    // The closing "z" exposes a cut word: "word12" from "word123z" would otherwise pass as whole.
    const words = cut(Array.from({ length: 400 }, (_, n) => `word${n}z`).join(' ')).map(({ text }) =>
      text.split(' '),
    )
    expect(words.flat().filter((word) => !/^word\d+z$/.test(word))).toEqual([])
    expect(words[0]).toContain(words[1]![0])
  })

  test('carry their Markdown heading and their place', () => {
    const sections = sectionsFromMarkdown(
      `Lead text!\r\n# Gone\r\n## Kept ##\n#### deep\n#tag\n### ${x(41)}\nlast words here.`,
    )
    // The three texts have 10, 14 and 16 characters, so the later two start at 10/40 and 24/40.
    // The heading without text gives no passage, and one of 41 characters is shortened to 39 and
    // an ellipsis.
    expect(chunkSections(sections).map((chunk) => [chunk.ord, chunkLabel(chunk), chunk.text])).toEqual([
      [0, '', 'Lead text!'],
      [1, 'Kept · 25%', '#### deep\n#tag'],
      [2, `${x(39)}… · 60%`, 'last words here.'],
    ])
  })
})
