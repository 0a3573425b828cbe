/*
 * Holds the client's side of the opening exchange with a language server: the initialize
 * parameters, a reader for the capabilities in the server's answer, and fixed replies to requests
 * that the server makes itself. One settings tree backs the configuration replies, and one helper
 * gives the workspace folder to both the parameters and the reply that lists folders.
 */
import { type Fields, fieldsOf } from '../json'
import { block, either, field, number, or, rows, text } from '../read'

// What the client tells a language server about itself, and what it takes from the server's answer.

export const CLIENT_SETTINGS = {
  yaml: {
    validate: true,
    hover: true,
    completion: true,
    schemaStore: { enable: false },
    telemetry: { enabled: false },
  },
  json: { validate: { enable: true } },
  css: { validate: true },
  scss: { validate: true },
  less: { validate: true },
}

export const SYNC_FULL = 1
export const SYNC_INCREMENTAL = 2
const METHOD_NOT_FOUND = -32601

const workspaceFolders = (rootUri: string) => [{ uri: rootUri, name: 'workspace' }]

export const initializeParams = (rootUri: string) => ({
  processId: null,
  rootUri,
  capabilities: {
    general: { positionEncodings: ['utf-16'] },
    workspace: { configuration: true, workspaceFolders: true },
    textDocument: {
      publishDiagnostics: { relatedInformation: false },
      synchronization: { didSave: false, dynamicRegistration: false },
      hover: { contentFormat: ['plaintext', 'markdown'] },
      completion: { completionItem: { snippetSupport: false } },
      definition: { linkSupport: true },
    },
  },
  workspaceFolders: workspaceFolders(rootUri),
})

/**
 * Servers give textDocumentSync as a bare number or as an object with a change field: 2 and {
 * change: 2 } both read as SYNC_INCREMENTAL, and an answer with neither reads as SYNC_FULL.
 */
export const serverCapabilities = field(
  'capabilities',
  block({
    completionProvider: block({ triggerCharacters: rows(text) }),
    textDocumentSync: or(either(number, field('change', number)), SYNC_FULL),
  }),
)

/**
 * Walks the settings by a dotted name: css.validate gives true, an empty name gives the whole
 * tree, and a name that is not there gives null.
 */
function settingAt(section: string): unknown {
  let value: unknown = CLIENT_SETTINGS
  for (const name of section ? section.split('.') : []) {
    const parent = fieldsOf(value)
    // Own keys only, so that a section named toString is not answered with an inherited member.
    value = Object.hasOwn(parent, name) ? parent[name] : null
  }
  return value
}

const askedSections = field('items', rows(field('section', or(text, ''))))

/** The fixed reply to a request of the server. */
export function replyTo(method: string, params: unknown, rootUri: string): Fields {
  switch (method) {
    case 'workspace/configuration':
      return { result: askedSections(params).map(settingAt) }
    case 'workspace/workspaceFolders':
      return { result: workspaceFolders(rootUri) }
    case 'workspace/applyEdit':
      return { result: { applied: false, failureReason: 'Unsolicited workspace edits are not supported.' } }
    case 'client/registerCapability':
    case 'client/unregisterCapability':
    case 'window/workDoneProgress/create':
    case 'window/showMessageRequest':
      return { result: null }
    default:
      return { error: { code: METHOD_NOT_FOUND, message: `Unsupported client method: ${method}` } }
  }
}
