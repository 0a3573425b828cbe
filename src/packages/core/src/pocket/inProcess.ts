/** What a program needs to run pocket jobs in its own script engine. */

export { DEFAULT_TIMEOUT_MS } from './job'
export { EMPTY_TREE, makePatch } from './project/patch'
export { kvNamespace, r2Bucket, UnsupportedBinding, unsupported } from './runtime/bindings'
export { localExecutor, runLocal } from './runtime/localExecutor'
export { indexedDbStore, memoryStore } from './runtime/stores'
