import { fetch as streamingFetch } from 'expo/fetch'

const request = streamingFetch as unknown as typeof fetch

/** The HTTP client: the web's fetch, with cookies, abort signals and bodies that are read as they arrive. */
export const http: typeof fetch = async (input, init) => {
  try {
    return await request(input, init)
  } catch (error) {
    // The device's client gives a cancelled request back as any other failure.
    if (init?.signal?.aborted) throw new DOMException('The operation was aborted.', 'AbortError')
    throw error
  }
}
