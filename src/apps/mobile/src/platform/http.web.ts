/** The HTTP client: looked up at each call, so that a page's own instrumentation is seen. */
export const http: typeof fetch = (input, init) => fetch(input, init)
