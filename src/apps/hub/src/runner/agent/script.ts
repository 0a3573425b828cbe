import { askOfInstruction } from '@corvane/core/agents/runChains'
import type { RunScope } from '@corvane/core/agents/runs'

/** One thing that the played agent does. */
export type Step =
  | { do: 'think'; text: string }
  | { do: 'say'; text: string }
  | { do: 'read'; path: string; result: string }
  | { do: 'run'; command: string; result: string; failed?: boolean }
  | { do: 'edit'; path: string; before: string; after: string }
  /** Stays at work without a word, so that there is time to look on and to stop it. */
  | { do: 'linger' }
  | { do: 'fail'; error: string }

export interface Script {
  steps: Step[]
  /** The last words are a question to the person. */
  asks?: boolean
}

const think = (text: string): Step => ({ do: 'think', text })
const say = (text: string): Step => ({ do: 'say', text })

/** What it says to the person, in the language in which they asked. */
const SAYS = {
  en: {
    played:
      'I am a played agent of the local hub: I follow a script, whatever I am asked. Write "fail", "ask" or "slowly" to see me fail, ask a question or keep working.',
    goesOn: 'I pick up where I left off.',
    asks: 'Should the evening discount hold for half portions too?',
    fails: 'The played agent failed, as it was asked to.',
    done: '**Half portions of jam** are on the menu, on a branch of the example project:\n\n- `halfJam` costs 0.80\n- the receipts print as before',
  },
  ru: {
    played:
      'Я разыгранный агент локального хаба: что бы ты ни спросил, я иду по сценарию. Напиши «ошибись», «спроси» или «медленно», и я упаду с ошибкой, задам вопрос или буду работать долго.',
    goesOn: 'Продолжаю с того же места.',
    asks: 'Вечерняя скидка действует и на половину порции?',
    fails: 'Разыгранный агент упал с ошибкой, как его и просили.',
    done: '**Половина порции варенья** теперь в меню, в отдельной ветке проекта-примера:\n\n- `halfJam` стоит 0.80\n- чеки печатаются как прежде',
  },
}

const READ_MENU: Step = {
  do: 'read',
  path: 'till/menu.js',
  result: "export const MENU = {\n  sencha: { en: 'Sencha', ru: 'Сенча', price: 420 },\n  …",
}
const JAM = "  jam: { en: 'Cherry jam', ru: 'Вишнёвое варенье', price: 150 },"
const ADD_HALF_JAM: Step = {
  do: 'edit',
  path: 'till/menu.js',
  before: JAM,
  after: [
    "  jam: { en: 'Cherry jam, a bowl', ru: 'Вишнёвое варенье, розетка', price: 150 },",
    '  // Half a portion is rounded up to a whole ten cents.',
    "  halfJam: { en: 'Cherry jam, half', ru: 'Вишнёвое варенье, половина', price: 80 },",
  ].join('\n'),
}
const TICK_README: Step = {
  do: 'edit',
  path: 'README.md',
  before: '- [ ] half portions of jam',
  after: '- [x] half portions of jam',
}
const PRINT: Step = {
  do: 'run',
  command: 'node main.js',
  result: 'Table 1\nTotal                        11.50',
}

const saysTo = (words: string) => (/[а-яё]/i.test(words) ? SAYS.ru : SAYS.en)

/** The person's words choose how the play ends. */
function withEnding(words: string, work: Step[], summary: string): Script {
  const { asks, fails } = saysTo(words)
  if (/\bfail|ошибись/i.test(words)) {
    const test: Step = { do: 'run', command: 'npm test', result: 'Error: 1 of 4 tests failed', failed: true }
    return { steps: [...work, test, { do: 'fail', error: fails }] }
  }
  if (/\bask\b|спроси/i.test(words)) return { steps: [...work, say(asks)], asks: true }
  const wait: Step[] = /\bslowly\b|медленно/i.test(words) ? [{ do: 'linger' }] : []
  return { steps: [...work, ...wait, say(summary)] }
}

/** The person's last message in a chat, which comes with the talk before it and ends with an order of the app. */
const CHAT_MESSAGE = /^(?:[\s\S]*\n\n)?Human: ([\s\S]*)\n\n/

/** What the person wrote last. */
const lastWords = (instruction: string) =>
  CHAT_MESSAGE.exec(instruction)?.[1] ?? askOfInstruction(instruction)

export function taskScript(instruction: string, isFollowUp: boolean): Script {
  const words = lastWords(instruction)
  const { played, goesOn, done } = saysTo(words)
  const work = isFollowUp
    ? [say(goesOn), ADD_HALF_JAM, TICK_README, PRINT]
    : [think('The prices stand in the menu.'), say(played), READ_MENU, ADD_HALF_JAM, PRINT]
  return withEnding(words, work, done)
}

/** An answer that changes nothing: a turn of a session, or of the chat. */
export function answerScript(instruction: string): Script {
  const words = lastWords(instruction)
  return withEnding(words, [think('A look at the menu first.'), READ_MENU], saysTo(words).played)
}

/** A block graph for one unit of the import map. */
export function proposeScript({ paths }: RunScope): Script {
  const block = (id: string, name: string, side: string, uses: string[]) => ({
    id,
    name,
    kind: side === 'pure' ? 'deterministic' : 'integration',
    side,
    inputs: [],
    outputs: [],
    refs: uses.map((to) => ({ kind: 'uses', to })),
  })
  const reply = {
    flow: {
      id: 'proposal',
      root: 'write-result',
      blocks: [
        block('read-input', 'Read the input', 'effect', []),
        block('work-out', 'Work out the result', 'pure', ['read-input']),
        block('write-result', 'Write the result', 'effect', ['work-out']),
      ],
    },
    rationale: `The local hub plays this agent, and it proposes the same for every unit: keep the logic of ${paths?.[0] ?? 'the unit'} pure, between one block that reads and one that writes.`,
    blade: 'effect',
  }
  return { steps: [think('What reaches the world here?'), READ_MENU, say(JSON.stringify(reply))] }
}
