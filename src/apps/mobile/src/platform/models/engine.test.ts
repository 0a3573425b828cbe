/*
 * Tests the real `loadContext` on a fake engine that copies three habits of the native one: it
 * skips words shared with the previous text, ignores a text that fills the context, and adds to
 * the stop list it is given. Each test fails if the wrapper stops compensating for one of them.
 */
import { loadContext } from './engine'

jest.unmock('./engine')
jest.mock('expo-device', () => ({}))
jest.mock('expo-file-system', () => ({
  Paths: { document: 'file:///documents' },
  File: class {
    uri: string
    constructor(...parts: string[]) {
      this.uri = parts.join('/')
    }
  },
}))

/**
 * Less the 4 spare tokens this leaves room for 8 words.
 */
const N_CTX = 12

/** As forgetful as the real engine: one token a word, and only those that it takes for new reach the vector. */
class MockContext {
  private held: string[] = []
  private last: string[] = []
  private readonly sessions = new Map<string, string[]>()
  stop: string[] = []

  private read(text: string): void {
    const tokens = ['[CLS]', ...text.split(' '), '[SEP]']
    // A text that fills the context is not read, and the vector of the one before comes again.
    if (tokens.length >= N_CTX) return
    // Without a reset a repeated text differs nowhere, so -1 leaves just `[SEP]` in the vector.
    // After the untouched session is loaded nothing is held, the first difference is at 0 and all
    // tokens count.
    const shared = tokens.findIndex((token, at) => token !== this.held[at])
    this.held = tokens
    this.last = tokens.slice(shared < 0 ? -1 : shared)
  }

  tokenize = async (text: string) => ({ tokens: text.split(' ') })
  saveSession = async (path: string) => void this.sessions.set(path, this.held)
  async loadSession(path: string) {
    const tokens = this.sessions.get(path)
    if (!tokens) throw new Error('Failed to load session')
    this.held = tokens
  }
  async embedding(text: string) {
    this.read(text)
    return { embedding: this.last }
  }
  async completion({ stop }: { stop: string[] }) {
    // Changes the caller's array in place, so a list passed without copying would grow with each
    // call.
    stop.push('<end of the template>')
    return { text: stop.join(' ') }
  }
}

jest.mock('llama.rn', () => ({ initLlama: async () => new MockContext() }))

const load = (embedding: boolean) => loadContext({ file: 'a.gguf', nCtx: N_CTX, nBatch: N_CTX, embedding })

test('the vector of a text does not depend on the text before it', async () => {
  const { embed } = await load(true)
  const whole = ['[CLS]', 'search:', 'green', 'tea', '[SEP]']
  for (const text of ['search: green tea', 'search: green tea', 'search: green cups', 'search: green tea'])
    expect((await embed(text)).slice(0, 3)).toEqual(whole.slice(0, 3))
  expect(await embed('search: green tea')).toEqual(whole)
})

test('of a text that is longer than the context the beginning counts', async () => {
  const { embed } = await load(true)
  // Leaves a vector behind that would come back if the long text were refused.
  await embed('another text')
  // 28 tokens in 126 characters are cut to 36 characters, still 9 tokens, then to 32, which give 8
  // and fit.
  expect((await embed('one two three '.repeat(9))).slice(0, 4)).toEqual(['[CLS]', 'one', 'two', 'three'])
})

test("the engine's additions to the stop words stay out of the next answer", async () => {
  const { complete } = await load(false)
  // Both calls share this object, so an addition that leaked into `stop` would show up twice in
  // the second answer.
  const options = { messages: [], maxTokens: 1, temperature: 0, stop: ['</s>'] }
  expect([await complete(options), await complete(options)]).toEqual(
    Array(2).fill('</s> <end of the template>'),
  )
})
