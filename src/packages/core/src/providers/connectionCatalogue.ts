/**
 * Lists the AI providers and the ways to connect each, as plain data that nothing here checks or
 * contacts. `knownProviders` builds the list anew on each call. `subscription` and `api` fill in
 * what methods of their kind share, and the platform methods spread a common constant. In each
 * case the members given for the single method come last and win.
 */
export type AiSurface = 'cli' | 'chat' | 'agent' | 'decision'

/** One way to connect a provider. */
export interface AiConnectionMethod {
  /** Unique within its provider. */
  readonly id: string
  readonly kind: 'subscription' | 'api' | 'platform' | 'local'
  readonly label: string
  /** The words of the control that starts it. */
  readonly action: string
  readonly description: string
  readonly protocol:
    | 'official-cli'
    | 'anthropic-messages'
    | 'openai-compatible'
    | 'google'
    | 'platform'
    | 'local-runtime'
  /**
   * Not unique: the Anthropic API and the custom Anthropic-compatible one both have 'anthropic'.
   * Only the ids of provider and method together name a method.
   */
  readonly adapter: string
  /**
   * Methods that are 'unverified' stay in the list, so a reader has to look at this before
   * offering one as working.
   */
  readonly support: 'verified' | 'unverified'
  readonly surfaces: readonly AiSurface[]
  /**
   * Goes with `description`, which tells the person the same in words for subscriptions; change
   * the two together.
   */
  readonly multiAccount: 'profiles' | 'keys' | 'single-per-host' | 'account'
  /** Where calls run: on one of the person's computers, at the provider, or on our service. */
  readonly execution: 'host' | 'endpoint' | 'cloud'
  readonly credential: 'host-only' | 'account-vault' | 'corvane-session' | 'none'
  readonly sharing: 'own-user' | 'provider-policy'
  /**
   * Missing on several methods, such as the Anthropic API, so a link can be shown only after a
   * check.
   */
  readonly docs?: string
}

export interface AiProviderConnection {
  readonly id: string
  readonly label: string
  /**
   * The order differs between providers: Grok has its API first, Claude its subscription. Look for
   * a method by `id` or `kind`, not by position.
   */
  readonly methods: readonly AiConnectionMethod[]
}

/**
 * Any member may be replaced, even `id`: the custom provider has two methods made by `api`, and
 * the second takes the id 'anthropic' so that they do not clash.
 */
type Differences = Partial<AiConnectionMethod>

/** Where the providers keep their documentation. */
const DOCS_HOSTS = {
  claude: 'https://code.claude.com',
  codex: 'https://developers.openai.com',
  gemini: 'https://geminicli.com',
  grok: 'https://docs.x.ai',
  cursor: 'https://cursor.com',
}

/**
 * The defaults describe a verified sign-in for a single account on a computer. The one for Grok
 * replaces `support`, `action` and `description` together, so that its control leads to the API
 * instead of a sign-in.
 */
const subscription = (label: string, adapter: string, differences: Differences): AiConnectionMethod => ({
  id: 'subscription',
  kind: 'subscription',
  label,
  action: 'Connect account',
  description: 'Sign in through the official app on one computer. One account per computer is supported.',
  protocol: 'official-cli',
  adapter,
  support: 'verified',
  surfaces: ['cli'],
  multiAccount: 'single-per-host',
  execution: 'host',
  credential: 'host-only',
  sharing: 'own-user',
  ...differences,
})

/**
 * Changes the field and the sentence at once, since the default description says that one account
 * per computer is supported.
 */
const WITH_PROFILES: Differences = {
  multiAccount: 'profiles',
  description: 'Sign in through the official app on one computer. Add another account with its own profile.',
}

/**
 * Without differences the spread adds nothing, and the method is a plain OpenAI-compatible one
 * with a key, as for DeepSeek.
 */
const api = (label: string, adapter: string, differences?: Differences): AiConnectionMethod => ({
  id: 'api',
  kind: 'api',
  label,
  action: 'Add API key',
  description: 'Uses this provider API account. Its billing is separate from the consumer app subscription.',
  protocol: 'openai-compatible',
  adapter,
  support: 'verified',
  surfaces: ['chat', 'agent'],
  multiAccount: 'keys',
  execution: 'endpoint',
  credential: 'account-vault',
  sharing: 'provider-policy',
  ...differences,
})

/**
 * Not a whole method: whoever spreads it adds `id`, `label`, `action`, `description`, `adapter`
 * and `surfaces`. `as const` keeps the literal types; as a mere string, `kind` would not fit
 * AiConnectionMethod.
 */
const PLATFORM = {
  kind: 'platform',
  protocol: 'platform',
  support: 'verified',
  multiAccount: 'account',
  execution: 'cloud',
  credential: 'corvane-session',
  sharing: 'own-user',
} as const

/**
 * Takes the methods as further arguments and keeps their order. It does not look for duplicate
 * ids, so a new method needs one that its provider does not have yet.
 */
const provider = (id: string, label: string, ...methods: AiConnectionMethod[]) => ({ id, label, methods })

/** The providers that Corvane knows, with their documentation on the given hosts. */
export const knownProviders = (docs = DOCS_HOSTS): AiProviderConnection[] => [
  provider(
    'claude',
    'Claude',
    subscription('Claude Code subscription', 'claude', {
      ...WITH_PROFILES,
      docs: `${docs.claude}/docs/en/legal-and-compliance`,
    }),
    api('Anthropic API', 'anthropic', { protocol: 'anthropic-messages' }),
  ),
  provider(
    'codex',
    'ChatGPT / Codex',
    subscription('Codex with ChatGPT', 'codex', { ...WITH_PROFILES, docs: `${docs.codex}/docs/auth` }),
    api('OpenAI API', 'openai'),
  ),
  provider(
    'gemini',
    'Gemini',
    subscription('Gemini CLI with Google', 'gemini', {
      docs: `${docs.gemini}/docs/get-started/authentication/`,
    }),
    api('Gemini API', 'google', { protocol: 'google' }),
  ),
  provider(
    'grok',
    'Grok',
    api('xAI API', 'xai', { docs: `${docs.grok}/developers/quickstart` }),
    subscription('Grok subscription', 'grok', {
      action: 'Use xAI API',
      description: 'A supported subscription connection has not been verified. Use an xAI API key.',
      support: 'unverified',
      docs: `${docs.grok}/developers/quickstart`,
    }),
  ),
  provider(
    'cursor',
    'Cursor',
    subscription('Cursor agent', 'cursor', { docs: `${docs.cursor}/docs/cli/overview` }),
  ),
  provider('openrouter', 'OpenRouter', api('OpenRouter API', 'openrouter')),
  provider('deepseek', 'DeepSeek', api('DeepSeek API', 'deepseek')),
  provider('corvane', 'Corvane AI', {
    ...PLATFORM,
    id: 'plan',
    label: 'Corvane plan',
    action: 'Use Corvane AI',
    description: 'Uses the models and budget included in your Corvane plan.',
    adapter: 'platform',
    surfaces: ['chat', 'agent'],
  }),
  provider('vesk', 'Vesk', {
    ...PLATFORM,
    id: 'decision',
    label: 'Typed decisions',
    action: 'View decision budget',
    description:
      'Chooses from supplied options. Availability is checked separately from the decision budget.',
    adapter: 'decide',
    surfaces: ['decision'],
  }),
  provider('local', 'Local models', {
    id: 'runtime',
    kind: 'local',
    label: 'On your computer',
    action: 'Choose a model',
    description:
      'Select a model that fits the computer. Other devices use it while that computer is reachable.',
    protocol: 'local-runtime',
    adapter: 'local',
    support: 'verified',
    surfaces: ['chat', 'agent'],
    multiAccount: 'single-per-host',
    execution: 'host',
    credential: 'none',
    sharing: 'own-user',
  }),
  provider(
    'custom',
    'Other provider',
    api('OpenAI-compatible API', 'compatible', {
      description: 'Enter the endpoint and key, then check the exact model and capabilities.',
    }),
    api('Anthropic-compatible API', 'anthropic', {
      id: 'anthropic',
      action: 'Check support',
      description: 'A custom Anthropic-compatible setup path has not been verified in Corvane.',
      protocol: 'anthropic-messages',
      support: 'unverified',
    }),
  ),
]
