import { withoutGaps } from '../json'

const KEY_HEADERS = {
  anthropic: 'X-QV-Anthropic-Key',
  openai: 'X-QV-OpenAI-Key',
  google: 'X-QV-Google-Key',
  xai: 'X-QV-Xai-Key',
  deepseek: 'X-QV-DeepSeek-Key',
  openrouter: 'X-QV-OpenRouter-Key',
}

export type KeyProvider = keyof typeof KEY_HEADERS

const PROVIDERS = Object.keys(KEY_HEADERS) as KeyProvider[]
const GRANTEE = /^(agent|project|person|team):[\w.@-]{1,80}$/

/** An endpoint of the person's own that speaks a known provider's format. */
export interface CompatibleEndpoint {
  key: string
  baseUrl: string
  format: string
  auth?: string
  /** Requests a minute. */
  rpm?: number
  perimeter?: boolean
}

/** Who pays for a turn. */
export interface Billing {
  /** The person's key for Anthropic, unless `modelKeys` names that provider. */
  modelKey?: string
  modelKeys?: Partial<Record<KeyProvider, string>>
  /** With a key, it is sent in place of all other keys. */
  compatible?: CompatibleEndpoint
  /** Such as "team:design". */
  grantee?: string
}

/** Which model answered, and whose key it used. */
export interface Via {
  source: 'byok' | 'platform'
  provider?: KeyProvider
  model?: string
}

function keyHeaders({ compatible, modelKey, modelKeys }: Billing): Record<string, string> {
  if (!compatible?.key) {
    const keys = { anthropic: modelKey, ...modelKeys }
    return Object.fromEntries(
      PROVIDERS.flatMap((name) => (keys[name] ? [[KEY_HEADERS[name], keys[name]]] : [])),
    )
  }
  const { key, baseUrl, format, auth, rpm = 0, perimeter } = compatible
  return {
    'X-QV-Billing-Mode': 'byok',
    'X-QV-Compatible-Key': key,
    'X-QV-Compatible-Base-Url': baseUrl,
    'X-QV-Compatible-Format': format,
    ...(auth === 'bearer' && { 'X-QV-Compatible-Auth': 'bearer' }),
    ...(rpm > 0 && { 'X-QV-Compatible-Rpm': String(Math.floor(rpm)) }),
    ...(perimeter && { 'X-QV-Compatible-Perimeter': 'on' }),
  }
}

export function billingHeaders(billing: Billing): Record<string, string> {
  const { grantee = '' } = billing
  return { ...keyHeaders(billing), ...(GRANTEE.test(grantee) && { 'X-QV-Grantee': grantee }) }
}

export function viaOf(headers: Pick<Headers, 'get'>): Via | null {
  const source = headers.get('x-qv-llm-source')
  if (source !== 'byok' && source !== 'platform') return null
  const provider = PROVIDERS.find((name) => name === headers.get('x-qv-llm-provider'))
  return withoutGaps<Via>({ source, provider, model: headers.get('x-qv-llm-model') || undefined })
}
