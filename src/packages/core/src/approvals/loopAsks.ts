/*
 * Turns asks into the items that wait for the person, with their buttons. `foldAsks` groups asks
 * by key and keeps the newest of each group in front; `foldedAskItem` then builds one item from a
 * group and takes its kind, buttons and reply from `mannerOf`. The option ids made here are the
 * ones that `answerOf` looks up and translates into a verdict, so an id must change in both
 * places.
 */
import { type Ask, isFromGateway } from './asks'
import { type LoopItem, option, present } from './loopItem'

/** With more options than these an item offers no buttons. */
export const LOOP_ANSWERS_MAX = 3

const APPROVE = option('approve', 'Approve', 'go')
const NO = option('no', 'No', 'stop')
const NEVER_DELEGATED = ['consent', 'identity', 'payment']

/** What "DOWN: api (503)" names. A pattern for all of it would read the rest again at each " (" of a long subject. */
function nameOfDown(subject: string): string | null {
  const start = /^(?:STILL DOWN|DOWN): /.exec(subject)?.[0].length
  if (!start) return null
  // The search for the note starts after the last earlier ")" and at least one character into the
  // name. In "DOWN: api (503)" it starts at 7 and finds " (" at 9, which leaves "api".
  const closedBefore = subject.lastIndexOf(')', subject.length - 2)
  const note = subject.endsWith(')') ? subject.indexOf(' (', Math.max(closedBefore, start) + 1) : -1
  return /^.+$/.exec(subject.slice(start, note < 0 ? undefined : note))?.[0] ?? null
}

/** Asks with the same key are shown as one: a watcher words the same trouble differently each time that it asks. */
export function askThread({ subject, origin }: Pick<Ask, 'subject' | 'origin'>): string {
  const down = nameOfDown(subject)
  // "api is not healthy for 5 minutes" and "DOWN: api (503)" both become "api is not healthy" and
  // so share a key, given the same session and host.
  const trouble = (down ? `${down} is not healthy` : subject).replace(
    / is not healthy for .*$/s,
    ' is not healthy',
  )
  return [origin?.session, origin?.host, trouble.trim()].join('\0')
}

export interface FoldedAsk {
  /** The newest ask with its key; the ids of the older ones are in `also`. */
  ask: Ask
  also: string[]
}

export function foldAsks(asks: readonly Ask[]): FoldedAsk[] {
  const threads = new Map<string, Ask[]>()
  for (const ask of asks) {
    // A step or a review is keyed by its own id, so equal subjects do not fold it into another
    // ask.
    const key = ask.step || ask.review ? `id\0${ask.id}` : askThread(ask)
    const thread = threads.get(key)
    if (thread) thread.push(ask)
    else threads.set(key, [ask])
  }
  return [...threads.values()].map((thread) => {
    // Newest first; an ask without a time counts as 0 and goes last. The sort reorders only the
    // arrays built above, not the caller's list.
    const [ask, ...older] = thread.sort((a, b) => (b.createdAt ?? 0) - (a.createdAt ?? 0))
    return { ask: ask!, also: older.map(({ id }) => id) }
  })
}

function mannerOf(ask: Ask): Pick<LoopItem, 'kind' | 'blocking' | 'reply' | 'answers' | 'open'> {
  const { step, review, options = [] } = ask
  if (step) {
    const mayDelegate = step.delegable && !NEVER_DELEGATED.includes(step.gate)
    const delegate = mayDelegate ? [option('delegated', 'Do it for me')] : []
    const answers = [option('done', 'I did it', 'go'), ...delegate, NO]
    return { kind: 'step', blocking: true, reply: 'comment', answers, open: step.href }
  }
  if (isFromGateway(ask)) {
    // The id holds the label's position in the ask's own options, not its position among the
    // buttons.
    const offered = (label: string, tone?: 'go') =>
      options.includes(label) ? [option(`choice:${options.indexOf(label)}`, label, tone)] : []
    const answers = [APPROVE, ...offered('This session', 'go'), NO, ...offered('Always here')]
    return { kind: 'approval', blocking: true, reply: 'comment', answers }
  }
  const free = { blocking: false, reply: 'answer' } as const
  const choices =
    options.length > LOOP_ANSWERS_MAX ? [] : options.map((label, at) => option(`choice:${at}`, label))
  if (review?.href) {
    const answers = options.length ? choices : [APPROVE, option('no', 'Request changes', 'stop')]
    return { ...free, kind: 'review', answers, open: review.href }
  }
  // The count is taken from `options`, not `choices`: four options still make a decision, but one
  // without buttons that is answered in words.
  if (options.length > 1) return { ...free, kind: 'decision', answers: choices }
  const yes = options[0] === undefined ? APPROVE : option('choice:0', options[0], 'go')
  return { ...free, kind: 'question', answers: [yes, NO] }
}

export function foldedAskItem({ ask, also }: FoldedAsk): LoopItem {
  const { id, origin, humanLoop } = ask
  const manner = mannerOf(ask)
  return {
    id: `ask:${id}`,
    source: 'ask',
    title: ask.subject,
    ...present({
      detail: ask.body || (manner.kind === 'review' ? ask.review?.what : ''),
      who: origin?.session,
      where: isFromGateway(ask) ? '' : origin?.host || origin?.cwd,
    }),
    at: ask.createdAt ?? 0,
    ref: { id },
    ...manner,
    ...(humanLoop && { humanLoop: { ...humanLoop }, expired: humanLoop.state === 'expired' }),
    ...(also.length > 0 && { repeats: also.length + 1, ref: { id, also } }),
  }
}
