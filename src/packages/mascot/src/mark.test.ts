/*
 * Pins the exact SVG text, as the mark is built by joining strings: first the defaults, then the
 * nameless form with another size and geometry, then escaping and the data URI.
 */
import { bokoMarkDataUri, bokoMarkSvg, DISPLAY_MARK } from './mark'

test('the mark is one line of SVG in the product colours and with its name', () => {
  expect(bokoMarkSvg()).toBe(
    '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 64 64" width="64" height="64" role="img" ' +
      'aria-label="Corvane"><title>Corvane</title><rect width="64" height="64" rx="16.6" fill="#f2bb25"/>' +
      '<g fill="none" stroke="#442600" stroke-width="4.2" stroke-linecap="round" stroke-linejoin="round">' +
      '<path d="M16.53 29.27L21.54 23.36"/><path d="M21.54 23.36L26.54 29.27"/>' +
      '<path d="M37.46 29.27L42.47 23.36"/><path d="M42.47 23.36L47.47 29.27"/>' +
      '<path d="M23.81 40.64L40.19 40.64"/></g></svg>',
  )
})

// A title passed as `undefined` still counts as given, because `bokoMarkSvg` asks whether the key
// is there; leaving the key out would bring back the default name.
test.each(['', null, undefined])('the title %j makes the mark decoration', (title) => {
  const svg = bokoMarkSvg({ title, mark: DISPLAY_MARK, size: 20 })
  expect(svg).toContain('width="20" height="20" role="presentation" aria-hidden="true"><rect')
  expect(svg).toContain('M23.81 43L40.19 43')
})

test('texts are escaped, and the data address carries the whole mark', () => {
  const options = { title: 'A & "B"', color: '"><script>' }
  const svg = bokoMarkSvg(options)
  expect(svg).toContain('aria-label="A &amp; &quot;B&quot;"><title>A &amp; &quot;B&quot;</title>')
  expect(svg).toContain('fill="&quot;&gt;&lt;script&gt;"')
  // Commas in the body are percent-encoded, so the first comma ends the head and the split loses
  // nothing.
  const [head, body] = bokoMarkDataUri(options).split(',', 2)
  expect(head).toBe('data:image/svg+xml')
  expect(decodeURIComponent(body!)).toBe(svg)
})
