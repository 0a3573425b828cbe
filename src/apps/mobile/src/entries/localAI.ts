/** The phone's own models under one import, for other front ends. The app imports the single modules. */

export { DEFAULT_LOCAL_MODEL, EMBEDDING_MODEL } from '../models/builtInModels'
export {
  deviceMemoryBytes,
  isLocalModelId,
  localModel,
  localModels,
  recommendedLocalModel,
} from '../models/catalogue'
export * from '../models/localLLM'
export { fitForMemory, type LocalModelSpec, modelQuant, spaceVerdict } from '../models/modelSpec'
export { parseStoreModels, specFromStore, storeModelsUrl } from '../models/storeModels'
export { looksLikeMessage, MESSAGE_MIN, type TaskAnswer } from '../models/taskSkill'
