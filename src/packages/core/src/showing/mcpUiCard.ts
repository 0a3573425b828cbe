/*
 * Makes a card from the result of an MCP tool when that result brings an HTML page or declares the
 * address of one. Readers defined once at the top pick the fitting parts out of the unknown data,
 * and the function then settles address, title and what is kept of the result.
 */
import { fieldsOf, parseJson, withoutGaps } from '../json'
import { field, filled, oneOf, record, rows, text, where } from '../read'
import { type CardOf, cardId } from './cards'

const uiAddress = where(text, (uri) => uri.startsWith('ui://'))
const declaredAddress = field('_meta', field('ui', field('resourceUri', uiAddress)))

const pages = rows(
  record({
    type: oneOf('resource'),
    resource: record({
      uri: uiAddress,
      // The value only marks the entry as fitting: a missing type passes, as does HTML with
      // parameters, and 'text/plain' does not.
      mimeType: (type) => (!type || text(type)?.startsWith('text/html') ? true : undefined),
      text: where(text, (html) => html.trim() !== ''),
    }),
  }),
)

/** The card for an MCP tool's result, given as JSON text or as an object; null when it has no interface to show. */
export function mcpUiCardOf(
  tool: string,
  result: unknown,
  options: { serverId?: string; serverTitle?: string; input?: unknown } = {},
): CardOf<'mcp-ui'> | null {
  const answer = fieldsOf(typeof result === 'string' ? parseJson(result.trim()) : result)
  // Entries that do not fit are left out by the reader, so this is the first usable page, not the
  // first entry.
  const page = pages(answer.content)[0]?.resource
  const resourceUri = declaredAddress(answer) ?? page?.uri
  const serverId = filled(options.serverId)
  // An address needs either the page itself or a server to read it from.
  if (!resourceUri || !(page || serverId)) return null

  const serverTitle = filled(options.serverTitle) ?? serverId
  const toolResult = withoutGaps({
    content: Array.isArray(answer.content) ? answer.content : undefined,
    structuredContent: answer.structuredContent,
    isError: answer.isError === true || undefined,
  })
  return {
    id: cardId('mcp-ui'),
    kind: 'mcp-ui',
    title: serverTitle ? `${tool} · ${serverTitle}` : tool,
    ui: withoutGaps({
      serverId,
      serverTitle,
      tool,
      resourceUri,
      html: page?.text,
      toolInput: options.input,
      toolResult,
    }),
    actions: [{ id: 'ui.canvas', label: 'Put on canvas', mark: 'surface:canvas' }],
  }
}
