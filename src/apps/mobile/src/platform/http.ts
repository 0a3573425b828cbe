import { fetch as streamingFetch } from 'expo/fetch'

/** The HTTP client: the web's fetch, with cookies, abort signals and bodies that are read as they arrive. */
export const http = streamingFetch as unknown as typeof fetch
