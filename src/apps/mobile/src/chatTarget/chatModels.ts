import registry from './models.v1.json'

export interface ChatModel {
  readonly id: string
  /** Label and note are English in every language. */
  readonly label: string
  readonly note: string
}

const { tiers, planner, hostedDeepseek } = registry.defaults
const model = (id: string, label: string, note: string): ChatModel => ({ id, label, note })

export const DEFAULT_CLOUD_MODEL = tiers.anthropic.balanced

/** In the order in which they are offered. The first replaces a saved model that is no longer offered. */
export const CLOUD_CHAT_MODELS: readonly ChatModel[] = [
  model(tiers.anthropic.balanced, 'Claude Sonnet 5', 'balanced, the everyday choice'),
  model(tiers.anthropic.fast, 'Claude Haiku 4.5', 'fastest and cheapest'),
  model(tiers.anthropic.flagship, 'Claude Opus 5', 'deeper, answers slower'),
  model(planner, 'Claude Fable 5.1', 'planning, research, final checks'),
  model(tiers.openai.flagship, 'GPT-5.6 Sol', 'OpenAI, powerful'),
  model(tiers.openai.balanced, 'GPT-5.6 Luna', 'OpenAI, fast'),
  model(tiers.google.balanced, 'Gemini 3.6 Flash', 'Google, fast'),
  model(tiers.xai.flagship, 'Grok 4.6', 'xAI, powerful'),
  model(tiers.xai.fast, 'Grok 4.5', 'xAI, previous generation'),
  model(hostedDeepseek.balanced, 'DeepSeek V4 Flash (Cloudflare)', 'open model, hosted by Cloudflare'),
  model(hostedDeepseek.flagship, 'DeepSeek V4 Pro (Cloudflare)', 'open model, hosted by Cloudflare'),
  model(tiers.deepseek.balanced, 'DeepSeek V4 Flash', 'with your own DeepSeek key'),
  model(tiers.deepseek.flagship, 'DeepSeek V4 Pro', 'with your own DeepSeek key'),
  model(tiers.openrouter.balanced, 'OpenRouter Auto', 'picks an available route'),
  model(tiers.openrouter.fast, 'OpenRouter Free', 'open free models'),
]

/** The AI command-line tools of a machine, in the order in which they are tried and listed. */
export const WHERE_PROVIDERS = ['claude', 'codex', 'gemini', 'grok'] as const
export type NodeProvider = (typeof WHERE_PROVIDERS)[number]

export const PROVIDER_NAMES: Record<NodeProvider, string> = {
  claude: 'Claude Code',
  codex: 'Codex',
  gemini: 'Gemini CLI',
  grok: 'Grok CLI',
}

/** The id without the provider in front, as the provider's own tool expects it. */
const ownName = (id: string) => id.slice(id.indexOf('/') + 1)

export const NODE_CHAT_MODELS: Record<NodeProvider, readonly [ChatModel, ...ChatModel[]]> = {
  claude: [
    model('haiku', 'Claude Haiku', 'fast'),
    model('sonnet', 'Claude Sonnet', 'balanced'),
    model('opus', 'Claude Opus', 'powerful'),
  ],
  codex: [
    model(ownName(tiers.openai.balanced), 'GPT Luna', 'fast'),
    model(ownName(tiers.openai.flagship), 'GPT Sol', 'powerful'),
  ],
  gemini: [model(ownName(tiers.google.balanced), 'Gemini Flash', 'fast')],
  grok: [model(ownName(tiers.xai.balanced), 'Grok 4.6', 'balanced')],
}
