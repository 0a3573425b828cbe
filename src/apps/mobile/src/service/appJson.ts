import { service } from './service'

/** `service.json` for a caller that holds the options of fetch. The answer is still to be read. */
export const appJson = (path: string, init: RequestInit = {}): Promise<unknown> =>
  service.json('GET', path, { init })
