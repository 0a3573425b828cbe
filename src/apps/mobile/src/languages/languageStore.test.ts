/*
 * Tests the language store against a fake storage whose read is answered by hand. This lets a test
 * look at the state before the remembered value arrives, or choose a language first. `state` gives
 * the language, whether to ask, and the number of notifications so far.
 */
import { createLanguageStore, type Lang } from './languageStore'

/** A store whose one read answers when the test says so. */
function slowStore() {
  let arrive: (value: string | null) => void = () => undefined
  // The executor runs at once, so `arrive` is already the real resolver when the function returns.
  const reading = new Promise<string | null>((resolve) => (arrive = resolve))
  const write = jest.fn(async () => undefined)
  return {
    store: { read: () => reading, write, remove: async () => undefined },
    write,
    arrive: async (value: string | null) => {
      arrive(value)
      await reading
    },
  }
}

function start(tags: string[]) {
  const slow = slowStore()
  const language = createLanguageStore(tags, slow.store)
  const listener = jest.fn()
  language.subscribe(listener)
  const state = () => [language.getLang(), language.getLangAsk(), listener.mock.calls.length]
  return { ...slow, ...language, state }
}

test.each([
  ['ru-RU', 'ru', false],
  ['en-GB', 'en', false],
  ['de-DE', 'en', true],
])('a device in %s starts in "%s", asking: %s', (tag, lang, ask) => {
  expect(start([tag]).state()).toEqual([lang, ask, 0])
})

test('a device that names no language gets English without a question', () => {
  expect(start([]).state()).toEqual(['en', false, 0])
})

// A remembered language settles the question and notifies once, even when it equals the one in
// force; another value changes nothing.
test.each([
  ['ru', ['ru', false, 1]],
  ['en', ['en', false, 1]],
  ['', ['en', true, 0]],
  [null, ['en', true, 0]],
])('on a German device the remembered %j leads to %j', async (remembered, expected) => {
  const { arrive, state } = start(['de-DE'])
  await arrive(remembered)
  expect(state()).toEqual(expected)
})

test('a choice made before the remembered one arrives wins', async () => {
  const { setLang, arrive, state } = start(['en-US'])
  setLang('ru')
  await arrive('en')
  expect(state()).toEqual(['ru', false, 1])
})

// The language stays "en", but the question disappears, so listeners hear of it once. Repeating
// the choice notifies nobody, yet is written again.
test('choosing the language in force answers the question and is remembered', () => {
  const { setLang, state, write } = start(['de-DE'])
  setLang('en')
  expect(state()).toEqual(['en', false, 1])
  setLang('en')
  expect(state()).toEqual(['en', false, 1])
  expect(write.mock.calls).toEqual([
    ['corvane.lang', 'en'],
    ['corvane.lang', 'en'],
  ])
})

test('a store that fails leaves the choice in force', async () => {
  const fail = async () => {
    throw new Error('locked')
  }
  const language = createLanguageStore(['en-US'], { read: fail, write: fail, remove: fail })
  language.setLang('ru' satisfies Lang)
  // `setImmediate` runs after pending promise callbacks, so the failed read and write have been
  // dealt with by then.
  await new Promise(setImmediate)
  expect(language.getLang()).toBe('ru')
})
