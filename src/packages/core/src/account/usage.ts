import { cookiePeer } from './cookiePeer'

/** Reads how much the person has used the models. */
export const usageClient = (base = '') => ({
  get: () => cookiePeer('usage', base).json('GET', '/api/llm/usage'),
})
