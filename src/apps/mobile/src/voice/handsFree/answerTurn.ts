/*
 * Takes one recorded turn through the service and sounds the answer. Events from turnDoor fill a
 * shared turn record and queue clips while the request still runs. When it has ended, the source
 * decides whether the phone model or the demo clips add to the answer. The function then waits
 * until the player is idle, and returns what the journal needs. An abort silences the player, and
 * each longer wait is followed by a check of the signal.
 */
import { localLLMReady } from '../../models/localLLM'
import { ClipOrder } from '../answers/clipOrder'
import { ClipPlayer, clipOf } from '../answers/clipPlayer'
import { type TurnInput, turnDoor } from '../answers/voiceDoors'
import { type DoneEvent, timings, type VoiceEvent } from '../answers/voiceEvents'
import { isOffline } from '../voiceService'
import { demoSequence, fetchClips } from './demoClips'
import type { JournalTurn } from './journal'
import { answerAloud } from './phoneAnswer'
import {
  type AnswerSource,
  answerSource,
  type ConverseLine,
  type ConverseNote,
  type ConversePhase,
  turnPlan,
} from './turnPlan'

/** What a turn reads and changes on the screen. After an abort its changes have no effect. */
export interface Stage {
  signal: AbortSignal
  /**
   * Must give the lines as they are at the time of the call, because it is read after the heard
   * line has been added.
   */
  lines(): ConverseLine[]
  addLine(line: ConverseLine): void
  show(change: { phase: ConversePhase } | { note: ConverseNote }): void
}

/**
 * The time and the intonation are left out, since the caller holds the samples and adds both.
 */
type AnsweredTurn = Omit<JournalTurn, 'at' | 'intonation'> & { source: AnswerSource }

/** Sends one turn and plays its answer to the end. Null when there was none, or the turn was aborted. */
export async function answerTurn(body: TurnInput['body'], stage: Stage): Promise<AnsweredTurn | null> {
  const player = new ClipPlayer({ onStart: () => stage.show({ phase: 'speaking' }) })
  const silence = () => player.stop()
  stage.signal.addEventListener('abort', silence)
  try {
    stage.show({ phase: 'hearing' })
    // The await is needed: a bare return would run the finally block at once and stop the player
    // before the answer sounds.
    return await answerWith(player, body, stage)
  } finally {
    stage.signal.removeEventListener('abort', silence)
    silence()
  }
}

async function answerWith(player: ClipPlayer, body: TurnInput['body'], stage: Stage) {
  const { signal, show, addLine } = stage
  // Decided once for each turn, so that the brain asked for and the source named afterwards rest
  // on the same plan.
  const plan = turnPlan(localLLMReady())
  const order = new ClipOrder()
  const said: string[] = []
  // One object, because the callback fills it while the request runs and the code below reads it
  // after that.
  const turn = { heard: '', language: null as string | null, done: null as DoneEvent | null, failed: false }

  // Each say event goes through the order first, and whatever takeAll then releases is queued,
  // which may be no piece or several. Their texts wait in said, as their source is known only
  // after the done event.
  function take(event: VoiceEvent): void {
    if (signal.aborted) return
    switch (event.t) {
      case 'heard':
        turn.heard = event.text.trim()
        turn.language = event.language
        if (!turn.heard) return
        addLine({ who: 'you', text: turn.heard })
        show({ phase: 'thinking' })
        break
      case 'filler':
        player.enqueue(clipOf(event, turn.language))
        break
      case 'say':
        order.push(event)
        for (const piece of order.takeAll()) {
          player.enqueue(clipOf(piece, turn.language))
          said.push(piece.text)
        }
        break
      case 'done':
        turn.done = event
        break
      case 'error':
        turn.failed = true
        break
      case 'scene':
        break
    }
  }

  function say(text: string, source: AnswerSource): void {
    addLine({ who: 'boko', text, source })
    said.push(text)
  }

  try {
    await turnDoor({ brain: plan.brain, body }, take, { signal })
  } catch (failure) {
    show({ note: isOffline(failure) ? 'offline' : 'failed' })
    return null
  }
  if (signal.aborted) return null
  const { heard, language, done } = turn
  if (!heard) {
    show({ note: 'empty' })
    return null
  }
  // Without a done event the source counts as cloud.
  const source = done ? answerSource(done.kind, plan) : 'cloud'
  // Taken before the answer's lines are added, so that the last line given to the phone model is
  // what was just heard.
  const asked = stage.lines()
  if (done) for (const text of said) addLine({ who: 'boko', text, source })

  // A failure here is only remembered. Clips that are already queued still play out, and the note
  // follows after them.
  if (source === 'phone') {
    show({ phase: 'thinking' })
    await answerAloud({
      lines: asked,
      language,
      signal,
      onSentence: (text) => say(text, 'phone'),
      onClip: (clip) => player.enqueue(clip),
    }).catch(() => {
      turn.failed = true
    })
  }
  if (done?.kind === 'canned' && done.demo) {
    // Clips that cannot be had come as null, which leaves the demo out without failing the turn.
    const clips = await fetchClips(language ?? 'en')
    for (const clip of clips ? demoSequence(clips, done.canned, language) : []) {
      player.enqueue(clip)
      say(clip.text, 'canned')
    }
  }

  // The caller listens again as soon as this returns, and the finally block stops the player, so
  // the last clip must have ended first.
  await player.idle()
  if (signal.aborted) return null
  // The turn is returned all the same, so it is still written to the journal and counted.
  if (turn.failed) show({ note: 'failed' })
  return { heard, said: said.join(' '), source, language, ms: timings(done?.ms) }
}
