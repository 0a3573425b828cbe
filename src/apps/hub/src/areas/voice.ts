/*
 * Answers the voice routes with fixed sentences and hummed audio in place of speech recognition
 * and a model. A recording or a JSON text goes through `hear`, and its words, or a photo, decide
 * which sentences `spokenAnswer` streams, closing with a `done` event. Words for recordings come
 * first from a queue kept per world, which the `nextHeard` command fills and `hear` empties.
 */
import { Readable } from 'node:stream'
import { setTimeout as pause } from 'node:timers/promises'
import { isFields } from '@corvane/core/json'
import type { Area } from '../area'
import { bodyOf, type Call, HttpError, textOf } from '../http'
import { hum } from '../hum'
import { perWorld, type World } from '../world'

const THINKING_MS = 250

const WORDS = {
  en: {
    heard: 'Which machines are on? (The local hub has no ears: this question stands for yours.)',
    filler: 'One moment.',
    turn: ['This is the local hub.', 'It has no model and no voice, so it can only hum.'],
    scene: ['The photo has arrived.', 'The local hub has no model, so it cannot tell what is in it.'],
    photo: 'a photo',
    demo: ['I am BOKO.', 'I watch your machines and your agents.', 'Ask me what they are up to.'],
  },
  ru: {
    heard: 'Какие машины в сети? (Локальный хаб не слышит: этот вопрос стоит вместо твоего.)',
    filler: 'Секунду.',
    turn: ['Это локальный хаб.', 'У него нет ни модели, ни голоса, поэтому он только напевает.'],
    scene: ['Фото дошло.', 'У локального хаба нет модели, поэтому он не знает, что на нём.'],
    photo: 'фото',
    demo: ['Я BOKO.', 'Я слежу за твоими машинами и агентами.', 'Спроси меня, чем они заняты.'],
  },
}

type Language = keyof typeof WORDS

/**
 * The query parameter decides unless it is missing, empty or "auto"; then the Accept-Language
 * header does. Just the start of the text counts: "ru-RU,en" gives "ru", but "en,ru;q=0.9" gives
 * "en".
 */
const languageOf = (call: Call): Language => {
  const asked = call.url.searchParams.get('language')
  const named = !asked || asked === 'auto' ? call.headers.get('accept-language') : asked
  return named?.startsWith('ru') ? 'ru' : 'en'
}

const scriptedWordsOf = perWorld(() => [] as string[])

async function hear(call: Call, world: World): Promise<string> {
  // An empty body returns before the queue is touched, so scripted words stay there for the next
  // real recording. JSON text leaves the queue alone too.
  if (!(await call.bytes()).length) return ''
  if (call.headers.get('content-type')?.includes('json')) return textOf((await bodyOf(call)).text).trim()
  // With `??` a scripted empty text stays empty and means that nothing was heard; `||` would put
  // the stock question in its place.
  return scriptedWordsOf(world).shift() ?? WORDS[languageOf(call)].heard
}

const clip = (text: string) => ({ text, voice: hum(text).toString('base64'), voiceType: 'audio/wav' })

/** A spoken answer, one JSON event a line. */
function spokenAnswer(first: object, kind: string, sentences: string[], language: Language): Response {
  const startedAt = Date.now()
  async function* events() {
    yield first
    if (sentences.length) yield { t: 'filler', key: 'moment', cached: true, ...clip(WORDS[language].filler) }
    // The generator gets here when the stream asks for the event after the filler, so this time
    // includes the filler's humming.
    const firstSound = Date.now() - startedAt
    for (const [index, sentence] of sentences.entries()) {
      await pause(THINKING_MS)
      yield { t: 'say', index, ...clip(sentence) }
    }
    const total = Date.now() - startedAt
    // Two sentences wait 250 ms each, so `total` comes to about 500 or more.
    yield { t: 'done', kind, ms: { heard: 0, thought: total, firstSound, total } }
  }
  // A Response takes a stream of bytes, not of objects, hence the Buffer. The newline ends the
  // event for the reader.
  const lines = Readable.from(events()).map((event) => Buffer.from(`${JSON.stringify(event)}\n`))
  return new Response(Readable.toWeb(lines) as ReadableStream, {
    headers: { 'content-type': 'application/x-ndjson', 'cache-control': 'no-store' },
  })
}

/** The voice service, played without a model: it hears nothing, says so, and hums its answers. */
export function voice() {
  return {
    routes: {
      'POST /api/voice/transcribe': async (call, { world }) =>
        Response.json({ text: await hear(call, world) }),

      'POST /api/voice/turn': async (call, { world }) => {
        const text = await hear(call, world)
        if (!text) return Response.json({ heard: false })
        // The words themselves set the language here, not the request. One Cyrillic letter is
        // enough, and "ё" is named because it lies outside the range а-я.
        const language = /[а-яё]/i.test(text) ? 'ru' : 'en'
        const heard = { t: 'heard', text, language, ms: 0 }
        // Without sentences there is no filler either: the stream is just `heard` and `done`.
        return call.url.searchParams.get('brain') === '0'
          ? spokenAnswer(heard, 'heard', [], language)
          : spokenAnswer(heard, 'thought', WORDS[language].turn, language)
      },

      'POST /api/voice/scene': async (call) => {
        const { image } = await bodyOf(call)
        // This check comes before the stream starts, while the status can still be 400.
        if (!isFields(image) || !textOf(image.data))
          throw new HttpError(400, 'no_image', 'There is no photo.')
        const language = languageOf(call)
        const seen = { t: 'scene', text: `${WORDS[language].photo} · ${textOf(image.mime)}`, language }
        return spokenAnswer(seen, 'scene', WORDS[language].scene, language)
      },

      'POST /api/voice/speak': async (call) =>
        new Response(hum(textOf((await bodyOf(call)).text)), { headers: { 'content-type': 'audio/wav' } }),

      'GET /api/voice/clips': (call) => {
        const language = languageOf(call)
        const clips = WORDS[language].demo.map((text, place) => ({ key: `demo-${place + 1}`, ...clip(text) }))
        return Response.json({ language, demo: clips.map(({ key }) => key), clips })
      },
    },
    commands: {
      /** Sets what is heard in the next recording; the empty text for nothing. */
      nextHeard: (world, words: string) => {
        scriptedWordsOf(world).push(words)
      },
    },
  } satisfies Area
}
