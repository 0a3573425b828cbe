/*
 * Checks the rules for what surrounds the app: when the desktop is offered and how the answer is
 * kept, how much of a page the keyboard covers, and which chrome is drawn. Sizes, flags and
 * storages are passed in as plain values.
 */
import { readDesktopChoice, shouldOfferDesktop, writeDesktopChoice } from './desktopOffer'
import { keyboardAwareBottomPad, keyboardInsetFrom } from './keyboard/keyboard'
import { hostedFromUrl, pickChrome } from './surfaceChrome'

// A width of 900 is enough without a tablet, 899 is not; a tablet gets the offer at 600. A
// dismissal, or being in the desktop already, outweighs both.
test.each([
  [{ inDesktop: false, choice: 'unanswered', tablet: false, width: 900 }, true],
  [{ inDesktop: false, choice: 'unanswered', tablet: false, width: 899 }, false],
  [{ inDesktop: false, choice: 'unanswered', tablet: true, width: 600 }, true],
  [{ inDesktop: false, choice: 'dismissed', tablet: true, width: 1200 }, false],
  [{ inDesktop: true, choice: 'unanswered', tablet: true, width: 2000 }, false],
] as const)('the desktop is offered for %j: %s', (offer, expected) => {
  expect(shouldOfferDesktop(offer)).toBe(expected)
})

test('the answer to the offer survives only where a storage keeps it', () => {
  const kept = new Map<string, string>()
  const storage = {
    getItem: (key: string) => kept.get(key) ?? null,
    setItem: (key: string, value: string) => void kept.set(key, value),
  }
  expect(readDesktopChoice(storage)).toBe('unanswered')
  writeDesktopChoice('taken', storage)
  expect(readDesktopChoice(storage)).toBe('taken')
  // A stored text that is not a known answer counts as no answer.
  kept.set('crv.mobile.desktopOffer', 'later')
  expect(readDesktopChoice(storage)).toBe('unanswered')

  const broken = () => {
    throw new Error('denied')
  }
  // A storage that throws must not throw through either call: the write is dropped and the read
  // falls back.
  writeDesktopChoice('taken', { getItem: broken, setItem: broken })
  expect(readDesktopChoice({ getItem: broken, setItem: broken })).toBe('unanswered')
  expect(readDesktopChoice(null)).toBe('unanswered')
})

test('small differences of a page are no keyboard', () => {
  // The offset of 10 makes up for the 10 missing from 790, so the part left uncovered is exactly
  // `hidden`.
  const inset = (hidden: number) =>
    keyboardInsetFrom({ innerHeight: 800, height: 790 - hidden, offsetTop: 10 })
  // 40 still counts as nothing, 41 is the first that counts, and 300.4 is rounded.
  expect([inset(40), inset(41), inset(300.4)]).toEqual([0, 41, 300])
  expect([keyboardAwareBottomPad(300, 34), keyboardAwareBottomPad(0, 34)]).toEqual([10, 34])
})

// The leading "?" may be missing, but the value must match in case.
test.each([
  ['?frame=host', true],
  ['frame=host&x=1', true],
  ['?frame=Host', false],
  [undefined, false],
])('a page at %j is hosted: %s', (search, hosted) => {
  expect(hostedFromUrl(search)).toBe(hosted)
})

// 560 is the first width with a chrome; a host's frame, or not being on the web, rules it out at
// any width.
test.each([
  [{ web: true, hosted: false, width: 560, coarse: false }, 'desk'],
  [{ web: true, hosted: false, width: 560, coarse: true }, 'column'],
  [{ web: true, hosted: false, width: 559, coarse: false }, 'none'],
  [{ web: true, hosted: true, width: 900, coarse: false }, 'none'],
  [{ web: false, hosted: false, width: 900, coarse: false }, 'none'],
])('%j is drawn with the chrome "%s"', (facts, chrome) => {
  expect(pickChrome(facts)).toBe(chrome)
})
