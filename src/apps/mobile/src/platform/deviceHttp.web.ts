/** The browser's HTTP client, for `http` alone: looked up at each call, so that a page's own instrumentation is seen. */
export const deviceHttp: typeof fetch = (input, init) => fetch(input, init)
