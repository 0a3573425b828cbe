/*
 * Builds the registry that ships inside the app: three base models and one adapter for the 2B
 * base. The entries are turned into JSON and read back by the registry's own parser, so they must
 * have the form that it accepts.
 */
import { settings } from '../platform/settings'
import { parseRegistry, REGISTRY_HOST, type RegistryEntry } from './registry'
import { TASK_SKILL_ID } from './taskSkill'

const TERMS = { license: 'Apache-2.0', plan: 'free' }

/**
 * The bracketed end of the label matters: the catalogue turns ` (Q4_K_M)` into ` · Q4_K_M`.
 */
const qwen = (scale: string, tier: string, size: number, sha256: string): RegistryEntry => ({
  id: `qwen3.5-${scale.toLowerCase()}`,
  kind: 'llm',
  label: `Qwen 3.5 ${scale} (Q4_K_M)`,
  repo: `unsloth/Qwen3.5-${scale}-GGUF`,
  file: `Qwen3.5-${scale}-Q4_K_M.gguf`,
  size,
  sha256,
  tiers: [tier],
  ...TERMS,
})

/**
 * Named because the adapter below must repeat its id and digest exactly; otherwise the catalogue
 * does not attach the adapter.
 */
const base = qwen('2B', 'T1', 1280835840, 'aaf42c8b7c3cab2bf3d69c355048d4a0ee9973d48f16c731c0520ee914699223')
const { taskAdapterSha256 } = settings.models
/**
 * Part of the digest is in the name, so another build of the adapter gets another file.
 */
const adapterFile = `${TASK_SKILL_ID}-${taskAdapterSha256.slice(0, 8)}.gguf`

const entries: RegistryEntry[] = [
  qwen('0.8B', 'T0', 532517120, 'bd258782e35f7f458f8aced1adc053e6e92e89bc735ba3be89d38a06121dc517'),
  base,
  qwen('4B', 'T2', 2740937888, '00fe7986ff5f6b463e62455821146049db6f9313603938a70800d1fb69ef11a4'),
  {
    id: TASK_SKILL_ID,
    kind: 'adapter',
    label: 'BOKO skill: message to task (LoRA on Qwen 3.5 2B)',
    repo: '',
    file: adapterFile,
    url: `${REGISTRY_HOST}models/adapters/${TASK_SKILL_ID}/${adapterFile}`,
    size: 21837440,
    sha256: taskAdapterSha256,
    tiers: ['T1'],
    requiresBase: { id: base.id, sha256: base.sha256 },
    eval: 'The 2B base scored 19 of 50 alone and 48 of 50 with the adapter.',
    ...TERMS,
  },
]

/** What the app offers until it has seen a newer signed registry. It passes the same checks. */
export const BUNDLED_REGISTRY = parseRegistry(JSON.stringify({ version: 1, issued: '2026-10-25', entries }))
