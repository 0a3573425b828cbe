import type { Area } from '../../area'

/** The app knows this file, and takes its address and digest from its own registry. */
const QWEN = {
  id: 'qwen3.5-2b',
  kind: 'model',
  name: 'Qwen 3.5 2B (Q4_K_M)',
  targets: ['phone'],
  format: 'gguf',
  model: {
    url: 'https://huggingface.co/unsloth/Qwen3.5-2B-GGUF/resolve/main/Qwen3.5-2B-Q4_K_M.gguf?download=true',
    size: 1280835840,
    sha256: 'aaf42c8b7c3cab2bf3d69c355048d4a0ee9973d48f16c731c0520ee914699223',
    quant: 'q4_k_m',
    license: 'Apache-2.0',
  },
}

const PRETENDED = {
  id: 'teapot-1b',
  kind: 'model',
  name: 'Teapot 1B (pretended)',
  targets: ['phone'],
  format: 'gguf',
  model: {
    url: 'https://models.corvane.invalid/teapot-1b-q4_0.gguf',
    size: 690000000,
    sha256: '0'.repeat(64),
    quant: 'q4_0',
    license: 'MIT',
    ctx: 2048,
  },
}

/** The store's list of models. It is public: the app asks without a session. */
export function storeModels() {
  return {
    open: {
      'GET /api/models': ({ url }) => {
        const target = url.searchParams.get('target')
        return Response.json({
          models: [QWEN, PRETENDED].filter(({ targets }) => !target || targets.includes(target)),
        })
      },
    },
  } satisfies Area
}
