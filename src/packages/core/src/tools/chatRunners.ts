/*
 * Turns raw tool arguments from the model into things that the chat can show: block cards, reply
 * chips, a document or a plugin draft. Each runner narrows its arguments field by field and
 * returns a failure at the first problem; otherwise it returns a text for the model together with
 * the data for the interface. The runners share no state. Ids of cards and documents are hashed
 * from their content, so a repeated call yields the same ones, while chips are numbered by
 * position.
 */
import { type Fields, fieldsOf, isFields, withoutGaps } from '../json'
import { filled, oneOf, text, trimmed } from '../read'
import {
  ARTIFACT_INLINE_LIMIT,
  type Artifact,
  artifactMediaIsBinary,
  normalizeArtifactMedia,
  validateArtifact,
} from '../showing/artifacts'
import { utf8ByteLength } from '../text/utf8'

/** In UTF-8 bytes, body and markup together. */
export const PLUGIN_INLINE_LIMIT = 65536
const MAX_BLOCKS = 6
const MIN_CHOICES = 2
const MAX_CHOICES = 4

export interface BlockSuggestion {
  id: string
  name: string
  category?: string
  side?: 'pure' | 'effect'
  /**
   * Either true or absent; false is never stored.
   */
  draft?: true
}

export interface ChoiceItem {
  /**
   * Numbered from ch-0 in each call, so it is unique only within one event.
   */
  id: string
  label: string
  prompt: string
}

export interface PluginDraft {
  manifest: Fields
  body: string
  ui?: string
}

export type ToolEvent =
  | { type: 'suggest'; blocks: BlockSuggestion[] }
  | { type: 'choices'; items: ChoiceItem[] }
  | { type: 'plugin'; draft: PluginDraft }

/** A runner takes whatever the model sent and never throws. One bad item fails the whole call. */
export interface ToolRunResult {
  /** The answer for the model, also of a failure. */
  result: string
  isError?: true
  /**
   * Set by the runners for blocks, choices and plugins; a document travels in artifact instead. A
   * failure has neither.
   */
  events?: ToolEvent[]
  artifact?: Artifact
}

const failure = (result: string): ToolRunResult => ({ result, isError: true })

/**
 * A missing or non-array list becomes an empty one, which the callers refuse by its length.
 * Entries that are not objects keep their place and fail later, on the field they lack.
 */
const itemsOf = (list: unknown): Fields[] => (Array.isArray(list) ? list.map(fieldsOf) : [])

/** Over 16-bit units, not bytes: every host must come to the same ids. */
function djb2(key: string): string {
  let hash = 5381
  // The product stays far below 2 to the power 53, so it is exact before >>> 0 reduces it to 32
  // bits. Without that step a long key would lose its low digits.
  for (let at = 0; at < key.length; at += 1) hash = (hash * 33 + key.charCodeAt(at)) >>> 0
  // Small hashes are padded to a fixed width: 59f894 becomes 0059f894.
  return hash.toString(16).padStart(8, '0')
}

/**
 * The separators keep 'ab' with category 'c' apart from 'a' with category 'bc'. Draft is left out,
 * so a draft and a finished card with the same three fields count as duplicates.
 */
const blockCardId = (name: string, category = '', side = '') => `blk-${djb2(`${name}\0${category}\0${side}`)}`

export function runShowBlocks(args: unknown): ToolRunResult {
  const given = itemsOf(fieldsOf(args).blocks)
  if (given.length === 0) return failure('show_blocks: blocks обязателен и не пуст')
  // Counted before duplicates are dropped, so seven identical cards are refused although one would
  // remain.
  if (given.length > MAX_BLOCKS) {
    return failure(
      `show_blocks: ${given.length} карточек, предел ${MAX_BLOCKS} — мини-канвас в чате не карта, оставь главное`,
    )
  }
  const blocks: BlockSuggestion[] = []
  for (const item of given) {
    const name = trimmed(item.name)
    if (!name) return failure('show_blocks: у каждой карточки должно быть name')
    const category = trimmed(item.category)
    // An unknown side, such as 'Pure', is dropped and does not fail the call.
    const side = oneOf('pure', 'effect')(item.side)
    const id = blockCardId(name, category, side)
    // The first of several equal cards wins, together with its draft flag.
    if (blocks.some((block) => block.id === id)) continue
    // Turning false into undefined lets withoutGaps leave the key out altogether.
    blocks.push(withoutGaps({ id, name, category, side, draft: item.draft === true || undefined }))
  }
  return {
    result: `${blocks.length} карточек показано на мини-канвасе — не перечисляй их текстом заново`,
    events: [{ type: 'suggest', blocks }],
  }
}

export function runOfferChoices(args: unknown): ToolRunResult {
  const given = itemsOf(fieldsOf(args).items)
  // A missing list counts as zero items and gets this same answer.
  if (given.length < MIN_CHOICES) return failure('offer_choices: нужно 2–4 варианта')
  if (given.length > MAX_CHOICES)
    return failure(`offer_choices: ${given.length} вариантов, предел ${MAX_CHOICES}`)
  const items: ChoiceItem[] = []
  for (const item of given) {
    const label = trimmed(item.label)
    const prompt = trimmed(item.prompt)
    if (!label || !prompt) return failure('offer_choices: у каждого варианта нужны label и prompt')
    // The length is read before the push, so the first chip is ch-0.
    items.push({ id: `ch-${items.length}`, label, prompt })
  }
  return {
    result: `${items.length} чипов предложено — жди выбора пользователя, не отвечай за него`,
    events: [{ type: 'choices', items }],
  }
}

export function runCreateArtifact(args: unknown): ToolRunResult {
  const given = fieldsOf(args)
  const title = trimmed(given.title)
  if (!title) return failure('create_artifact: title обязателен')
  const body = text(given.text)
  // Compared with undefined and not tested for truth, because an empty document is allowed.
  if (body === undefined) return failure('create_artifact: text обязателен (тело документа)')
  // Kept apart from the normalized form so that a refusal can quote what the model wrote, apart
  // from outer spaces.
  const givenMedia = trimmed(given.media) ?? 'text/markdown'
  const media = normalizeArtifactMedia(givenMedia)
  if (!media || artifactMediaIsBinary(media)) {
    return failure(
      `create_artifact: media '${givenMedia}' не поддержан — только text/markdown или text/html ` +
        '(байтовые форматы вроде pdf и docx модель не рождает: их байты приходят из файлов и ранов)',
    )
  }
  const size = utf8ByteLength(body)
  // A document of exactly the limit passes. The size is in bytes, so Cyrillic text reaches it with
  // half as many letters as Latin text.
  if (size > ARTIFACT_INLINE_LIMIT) {
    return failure(
      `create_artifact: документ ${size} байт, предел инлайна ${ARTIFACT_INLINE_LIMIT} — раздели его или отдай короче`,
    )
  }
  // The id depends on title and text but not on media. validateArtifact answers with a string when
  // it refuses, which is passed on to the model as the reason.
  const artifact = validateArtifact({ id: `art-${djb2(`${title} ${body}`)}`, title, media, text: body, size })
  if (typeof artifact === 'string') return failure(`create_artifact: ${artifact}`)
  return {
    result: `документ «${title}» (${media}, ${size} байт) показан пользователю просмотрщиком — не повторяй его текст в ответе`,
    artifact,
  }
}

export function runCreatePlugin(args: unknown): ToolRunResult {
  const given = fieldsOf(args)
  const { manifest } = given
  if (!isFields(manifest)) return failure('create_plugin: manifest должен быть объектом')
  // Trimming serves only the test for blankness; the draft keeps the body as written.
  const body = text(given.body) ?? ''
  if (!body.trim()) return failure('create_plugin: body пустой, а плагину нужно тело')
  // A plain text search: the body is neither parsed nor run here.
  if (!body.includes('QV.register')) {
    return failure(
      'create_plugin: тело обязано звать QV.register({ mount }): внутри рамки нет модулей, и export default оттуда не достать',
    )
  }
  // An empty markup becomes undefined, so it adds nothing to the size and withoutGaps drops its
  // key from the draft.
  const ui = filled(given.ui)
  // Both parts share one limit, so 65536 bytes of markup leave no room for a body.
  const size = utf8ByteLength(body + (ui ?? ''))
  if (size > PLUGIN_INLINE_LIMIT) {
    return failure(
      `create_plugin: плагин ${size} байт, предел инлайна ${PLUGIN_INLINE_LIMIT}, сделай его меньше`,
    )
  }
  return {
    result:
      `черновик «${text(manifest.name) ?? 'плагин'}» показан пользователю рамкой БЕЗ ПРАВ, он сам решит, ставить ли. ` +
      'Не пересказывай код в ответе: скажи одной строкой, что плагин делает и чего просит',
    events: [{ type: 'plugin', draft: withoutGaps({ manifest, body, ui }) }],
  }
}
