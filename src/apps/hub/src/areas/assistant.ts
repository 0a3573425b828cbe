/*
 * Plays a chat assistant and a web search from fixed rules and the hub's own records. A chat
 * request takes the next scripted reply of its world if there is one; otherwise answerTo picks a
 * topic by the words of the last question, reads its lines and builds the list of events. play
 * then streams either kind in the same way and closes it with "done". Search is separate and ranks
 * the fixed pages by matching words.
 */
import { isLive } from '@corvane/core/board/cards'
import type { Area } from '../area'
import { machinesFor } from '../fleet'
import { bodyOf, eventStream, textOf } from '../http'
import type { Me } from '../hub'
import { perWorld } from '../world'
import { asksFor } from './asks'
import { todosOf } from './board'
import { restOfTheDay } from './time'

const WORD_PAUSE_MS = 25

/**
 * Without pauseMs the events follow each other at once, which suits scripted replies.
 */
interface ScriptedReply {
  events: Record<string, unknown>[]
  pauseMs?: number
}

const scriptsOf = perWorld(() => [] as ScriptedReply[])

interface Page {
  title: string
  url: string
  snippet: string
}

/** The pages that web search chooses from: the hub does not reach the web. */
const PAGES: Page[] = [
  {
    title: 'Connect a machine',
    url: 'https://docs.corvane.example/machines/connect',
    snippet:
      'Get a one-time code in the app, run the install line on the computer, then approve the machine.',
  },
  {
    title: 'Wake a sleeping computer',
    url: 'https://docs.corvane.example/machines/wake',
    snippet: 'A computer on the same network sends the wake packet. The sleeping one needs a wired address.',
  },
  {
    title: 'Live terminals on the phone',
    url: 'https://docs.corvane.example/terminals',
    snippet: 'Join a running shell, watch first, take the wheel when you want to type.',
  },
  {
    title: 'Approvals and gates',
    url: 'https://docs.corvane.example/approvals',
    snippet: 'Agents ask before they act. Answer from the phone, also while you are offline.',
  },
  {
    title: 'TypeScript: narrowing with tagged unions',
    url: 'https://handbook.example/typescript/narrowing',
    snippet:
      'A shared literal field tells the members of a union apart, and a switch over it can be exhaustive.',
  },
]

const SAMPLE_BLOCKS = [
  { id: 'order', name: 'takeOrder', category: 'io', side: 'effect' },
  { id: 'bill', name: 'sumBill', category: 'logic', side: 'pure' },
  { id: 'receipt', name: 'mailReceipt', category: 'integration', side: 'effect', draft: true },
]

/** The cloud assistant, played without a language model: it knows this hub and says so. */
export function assistant() {
  return {
    routes: {
      'POST /api/assistant/chat': async (call, me) => {
        const { messages, accepts } = await bodyOf(call)
        // Taking a script removes it, so each serves one request, in the order in which they were
        // set. The question has no influence on it.
        const scripted = scriptsOf(me.world).shift()
        const question = lastQuestion(messages)
        // The accepts list comes from the client, so anything but an array counts as accepting no
        // extras.
        const reply = scripted ?? {
          events: answerTo(question, me, Array.isArray(accepts) ? accepts : []),
          pauseMs: WORD_PAUSE_MS,
        }
        return eventStream(play(reply))
      },

      'GET /api/search': (call) => {
        const query = call.url.searchParams.get('q') ?? ''
        return Response.json({ provider: 'hub', query, results: findPages(query) })
      },
    },
    commands: {
      /** Sets what the assistant streams next; "done" follows by itself. */
      nextReply: (world, reply: ScriptedReply) => {
        scriptsOf(world).push(reply)
      },
    },
  } satisfies Area
}

/**
 * A generator, so the pauses run while the reply is being streamed. The events themselves were all
 * built beforehand.
 */
async function* play({ events, pauseMs = 0 }: ScriptedReply): AsyncGenerator<unknown> {
  for (const event of events) {
    if (pauseMs) await new Promise((resolve) => setTimeout(resolve, pauseMs))
    yield event
  }
  // Sent after an empty list too, so a script should not bring its own "done".
  yield { type: 'done' }
}

/**
 * Content may be a plain text or a list of parts, whose texts are joined with spaces. If messages
 * is no array or is empty, the content is undefined and goes to textOf like that.
 */
function lastQuestion(messages: unknown): string {
  const last = Array.isArray(messages) ? messages.at(-1) : null
  const content: unknown = last?.content
  if (!Array.isArray(content)) return textOf(content)
  return content.map((part) => textOf(part?.text)).join(' ')
}

const PRESENCE_IN_RUSSIAN = { online: 'в сети', asleep: 'спит', offline: 'не в сети' }

/**
 * Machines that are not approved yet are left out. The names of machines and the English presence
 * words are used as they are.
 */
const machineLines = (me: Me, russian: boolean) =>
  machinesFor(me)
    .filter(({ status }) => status === 'approved')
    .map(({ name, presence }) => `**${name}**: ${russian ? PRESENCE_IN_RUSSIAN[presence] : presence}`)

const askLines = (me: Me) =>
  asksFor(me)
    .filter(({ status }) => status === 'open')
    .map(({ subject }) => subject)

const dayLines = (me: Me) => [
  ...restOfTheDay(me).map(
    ({ startsAt, title }) => `**${new Date(startsAt).toTimeString().slice(0, 5)}** ${title}`,
  ),
  ...[...todosOf(me).values()]
    .filter((card) => isLive(card) && card.whenBucket === 'today' && !card.doneAt)
    .map(({ title }) => title),
]

/** What the assistant can read out of the hub's records, with the question that it offers for each. */
const TOPICS = [
  {
    id: 'machines',
    words: /machine|computer|laptop|машин|компьютер|ноутбук/i,
    question: { en: 'Which machines are on?', ru: 'Какие машины в сети?' },
    heading: { en: 'Your machines here:', ru: 'Твои машины здесь:' },
    lines: machineLines,
  },
  {
    id: 'asks',
    words: /decision|decide|approv|решени|решить/i,
    question: { en: 'What needs my decision?', ru: 'Что ждёт моего решения?' },
    heading: {
      en: 'What agents ask you (the steps that wait on your machines are under Approvals):',
      ru: 'О чём тебя спрашивают агенты (шаги, которые ждут на машинах, сюда не входят):',
    },
    lines: askLines,
  },
  {
    id: 'day',
    words: /\b(to)?day\b|do next|день|сегодня/i,
    question: { en: 'What is on today?', ru: 'Что у меня сегодня?' },
    heading: {
      en: 'The local hub has no language model to plan with. This is today in your calendar and your todos:',
      ru: 'У локального хаба нет языковой модели, чтобы составить план. Вот что сегодня в твоём календаре и делах:',
    },
    lines: dayLines,
  },
]

const bulleted = (lines: string[]) => lines.map((line) => `- ${line}`).join('\n')

function answerTo(question: string, me: Me, accepts: unknown[]) {
  // One Cyrillic letter is enough to make the whole reply Russian, even in a question that is
  // otherwise English.
  const russian = /[а-яё]/i.test(question)
  const say = (english: string, other: string) => (russian ? other : english)
  const lang = russian ? 'ru' : 'en'
  // The first match wins, so the order of TOPICS matters: "What needs my decision today?" fits
  // both asks and day, and is answered as asks.
  const topic = TOPICS.find(({ words }) => words.test(question))
  const [name] = me.person.name.split(' ')
  // bulleted gives an empty text for no lines, which is what brings in "Nothing." under the
  // heading.
  const text = topic
    ? `${topic.heading[lang]}\n\n${bulleted(topic.lines(me, russian)) || say('Nothing.', 'Ничего.')}`
    : say(
        `Hi ${name}! I am the assistant of the local hub. There is no language model behind me, so I can only tell you about what is here, such as your machines.`,
        `Привет, ${name}! Я помощник локального хаба. Языковой модели за мной нет, поэтому расскажу только о том, что есть здесь, например о твоих машинах.`,
      )
  // Splits after each space and keeps the space, so the pieces join to the same text again: "Your
  // machines here:" becomes "Your ", "machines " and "here:".
  const events: Record<string, unknown>[] = text.split(/(?<= )/).map((delta) => ({ type: 'text', delta }))
  // "Plan my day" gets no sample, because the day topic already answers it with real entries. Here
  // and below, the extra events go only to clients that named them in accepts.
  if (topic?.id !== 'day' && /plan|block|план|блок/i.test(question) && accepts.includes('suggest')) {
    const sample = say('A sample plan, the same for every question:', 'Пример плана, один на все вопросы:')
    events.push({ type: 'text', delta: `\n\n${sample}` }, { type: 'suggest', blocks: SAMPLE_BLOCKS })
  }
  if (/document|report|документ|отч[её]т/i.test(question) && accepts.includes('artifact')) {
    const title = say('Machines of this hub', 'Машины этого хаба')
    const machines = bulleted(machineLines(me, russian))
    const tool = { type: 'tool', name: 'create_artifact', summary: title }
    // The size is in bytes, which differs from the text's length as soon as a name or a Russian
    // word has letters beyond ASCII.
    const artifact = { title, media: 'text/markdown', size: Buffer.byteLength(machines), text: machines }
    // The tool events frame the artifact as a finished call, so start has to precede end.
    events.push({ ...tool, phase: 'start' }, { ...tool, phase: 'end' }, { type: 'artifact', artifact })
  }
  // Offered only when no topic matched. Each prompt contains words of its own topic, so sending it
  // back leads to that topic's answer.
  if (!topic && accepts.includes('choices')) {
    const items = TOPICS.map(({ id, question }) => ({ id, label: question[lang], prompt: question[lang] }))
    events.push({ type: 'choices', items })
  }
  return events
}

/**
 * Words under three characters are dropped. "Wake a computer" leaves "wake" and "computer": the
 * page on waking has both and comes first, the one on connecting has only "computer" and comes
 * second, and the others are left out. An empty query finds nothing.
 */
function findPages(query: string): Page[] {
  const words = query.toLowerCase().match(/[\p{L}\d]{3,}/gu) ?? []
  const hits = (page: Page) => {
    const text = `${page.title} ${page.snippet}`.toLowerCase()
    // Looks for parts of words, so "term" finds "terminals". A word that is repeated in the query
    // counts each time.
    return words.filter((word) => text.includes(word)).length
  }
  // The sort is stable, so pages with equal hits stay in the order of PAGES.
  return PAGES.filter((page) => hits(page) > 0).sort((a, b) => hits(b) - hits(a))
}
