/*
 * Defines the cards that an assistant can show, checks unknown values against them, builds two of
 * the kinds and puts any card into one line of text. The validator reports only the first problem,
 * going from the fields common to all cards through the actions to the content of the kind. A new
 * kind needs an entry in the list of kinds, a member of the union, a content check and a memo.
 */
import { type Fields, fieldsOf, isFields } from '../json'
import { filled } from '../read'
import { plural } from '../text/wording'

export const CARD_KINDS = ['terminals', 'approval', 'run', 'mcp-ui', 'generic'] as const

/** In the order in which a terminals card lists them. */
const SESSION_STATES = ['waiting', 'working', 'idle', 'closed'] as const

export interface CardAction {
  id: string
  label: string
  tone?: string
  /** What the action opens or answers, as "kind:name". */
  mark?: string
}

export interface CardSession {
  sid: string
  name: string
  state: (typeof SESSION_STATES)[number]
}

export interface CardSection {
  heading: string
  lines: string[]
}

/** The interface of an MCP tool. Without `html`, a front end reads `resourceUri` from the server. */
export interface CardUi {
  serverId?: string
  serverTitle?: string
  tool?: string
  resourceUri: string
  html?: string
  toolInput?: unknown
  toolResult?: { content?: unknown[]; structuredContent?: unknown; isError?: true }
}

/** A structured element that the assistant shows beside its text. */
export type AssistantCard = { id: string; title: string; actions?: CardAction[] } & (
  | { kind: 'terminals'; body: { sessions: CardSession[] } }
  | { kind: 'approval'; body: { askId: string; what: string; where?: string; detail?: string } }
  | { kind: 'run'; body: { tasks: unknown[] } }
  | { kind: 'mcp-ui'; ui: CardUi }
  | { kind: 'generic'; body: { lead?: string; sections: CardSection[] } }
)

/**
 * Picks the union member of one kind, so that a builder's return type carries the exact body or
 * ui.
 */
export type CardOf<Kind extends AssistantCard['kind']> = Extract<AssistantCard, { kind: Kind }>

/**
 * Shared by all kinds and never reset while the module lives, so two cards made in the same
 * millisecond still get different ids.
 */
let idsMade = 0

/**
 * Both numbers are written in base 36, so the 37th card made has an id that ends in '-11'.
 */
export function cardId(kind: string): string {
  idsMade += 1
  return `card-${kind}-${Date.now().toString(36)}-${idsMade.toString(36)}`
}

const isText = (value: unknown) => typeof value === 'string'

function firstProblem(entries: unknown[], problemOf: (entry: Fields) => string | null): string | null {
  for (const entry of entries) {
    // An entry that is no object, such as null, is read as an empty record and so fails as one
    // with missing fields.
    const problem = problemOf(fieldsOf(entry))
    if (problem) return problem
  }
  return null
}

function actionProblem({ id, label, mark }: Fields): string | null {
  // The id must be filled, but an empty label is accepted.
  if (!filled(id) || !isText(label)) return 'every action needs id and label'
  return mark === undefined || isText(mark) ? null : 'action.mark must be a string'
}

function sessionProblem({ sid, name, state }: Fields): string | null {
  if (!isText(sid) || !isText(name)) return 'every session needs sid and name'
  return SESSION_STATES.some((known) => known === state)
    ? null
    : 'session.state must be waiting, working, idle or closed'
}

const sectionProblem = ({ heading, lines }: Fields) =>
  isText(heading) && Array.isArray(lines) ? null : 'every section needs heading and lines'

/**
 * The kind decides which part is read: only mcp-ui looks at ui, the others look at body.
 */
function contentProblem(kind: AssistantCard['kind'], body: Fields, ui: Fields): string | null {
  switch (kind) {
    case 'terminals':
      return Array.isArray(body.sessions)
        ? firstProblem(body.sessions, sessionProblem)
        : 'terminals card needs body.sessions'
    case 'approval':
      return filled(body.askId) && isText(body.what) ? null : 'approval card needs body.askId and body.what'
    // Only the list itself is checked; its entries stay unknown to the type as well.
    case 'run':
      return Array.isArray(body.tasks) ? null : 'run card needs body.tasks'
    case 'mcp-ui':
      if (!isText(ui.resourceUri)) return 'mcp-ui card needs ui.resourceUri'
      // Empty html counts as none, and then a serverId is needed from which the resource can be
      // read.
      return filled(ui.html) || isText(ui.serverId)
        ? null
        : 'mcp-ui card needs ui.html or ui.serverId to read the resource'
    case 'generic':
      // Unlike sessions and tasks, sections may not be an empty list.
      return Array.isArray(body.sections) && body.sections.length > 0
        ? firstProblem(body.sections, sectionProblem)
        : 'generic card needs body.sections'
  }
}

/** The first thing that keeps a value from being a card; null for a card. */
export function cardProblem(card: unknown): string | null {
  if (!isFields(card)) return 'card is not an object'
  if (!filled(card.id)) return 'card.id is required'
  // Taking the entry from the list, not the card's own value, gives kind the narrow type that
  // contentProblem asks for.
  const kind = CARD_KINDS.find((known) => known === card.kind)
  if (!kind) return `card.kind must be one of ${CARD_KINDS.join(', ')}`
  if (!isText(card.title)) return 'card.title is required'
  // The default covers only missing actions; a null is kept and refused on the next line.
  const { actions = [] } = card
  if (!Array.isArray(actions)) return 'card.actions must be an array'
  // The content is looked at only when the actions have no problem. A missing body or ui is read
  // as an empty record, so the message names the field that the kind needs.
  return firstProblem(actions, actionProblem) ?? contentProblem(kind, fieldsOf(card.body), fieldsOf(card.ui))
}

export const isAssistantCard = (value: unknown): value is AssistantCard => cardProblem(value) === null

/**
 * Waiting sessions outrank running ones: one waiting and one idle give '1 waiting for you', not a
 * count of two. Every state but closed counts as running.
 */
function terminalsTitle(sessions: CardSession[]): string {
  const waiting = sessions.filter(({ state }) => state === 'waiting').length
  if (waiting > 0) return `${waiting} waiting for you`
  const running = sessions.filter(({ state }) => state !== 'closed').length
  if (running > 0) return `${plural(running, 'terminal')} running`
  return sessions.length > 0 ? 'Nothing running' : 'No terminals'
}

export function terminalsCard(
  sessions: readonly CardSession[],
  { waitingOnly, title }: { waitingOnly?: boolean; title?: string } = {},
): CardOf<'terminals'> {
  // The filter makes a new array, so the sort leaves the caller's list alone. Sessions of equal
  // state keep their given order.
  const shown = sessions
    .filter(({ state }) => !waitingOnly || state === 'waiting')
    .sort((a, b) => SESSION_STATES.indexOf(a.state) - SESSION_STATES.indexOf(b.state))
  // The title is worked out from the sessions left after the filter, and a given title wins even
  // when it is empty.
  return {
    id: cardId('terminals'),
    kind: 'terminals',
    title: title ?? terminalsTitle(shown),
    body: { sessions: shown },
    actions: [{ id: 'terminals.panel', label: 'All terminals', mark: 'panel:terminals' }],
  }
}

/** The same ask always gives the same card id. */
export function approvalCard(
  askId: string,
  what: string,
  where?: string,
  detail?: string,
): CardOf<'approval'> {
  // The id comes from askId and not from cardId, which would give a new one at each call. An empty
  // where or detail is left out, because spreading an empty string adds no keys.
  return {
    id: `card-approval-${askId}`,
    kind: 'approval',
    title: 'BOKO asks before doing this',
    body: { askId, what, ...(where && { where }), ...(detail && { detail }) },
    actions: [
      { id: 'approval.no', label: 'No' },
      { id: 'approval.approve', label: 'Approve', tone: 'primary', mark: `ask:${askId}` },
    ],
  }
}

/** The line that stands for a card in a text transcript; null for a kind that a newer host may send. */
export function cardMemo(card: AssistantCard): string | null {
  switch (card.kind) {
    case 'terminals': {
      const sessions = card.body.sessions.map(({ name, state }) => `${name} ${state}`)
      return `[showed terminals: ${sessions.join(', ') || 'none'}]`
    }
    case 'approval':
      return `[asked approval: ${card.body.what}]`
    case 'run':
      return `[showed run: ${card.body.tasks.length} tasks]`
    case 'mcp-ui': {
      // An empty tool name is replaced like a missing one, and without a server title the 'from'
      // part is left out.
      const { tool, serverTitle } = card.ui
      return `[showed UI of ${tool || 'a tool'}${serverTitle ? ` from ${serverTitle}` : ''}]`
    }
    case 'generic':
      return `[showed card: ${card.body.sections.map(({ heading }) => heading).join(' / ')}]`
    default:
      return null
  }
}
