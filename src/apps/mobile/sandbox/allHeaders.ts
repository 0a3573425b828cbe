/** The headers of a request or response that a script made, with those that the browser leaves out. */
const complete = new WeakMap<object, Headers>()

function complement<T extends Request | Response>(made: T, given?: HeadersInit): T {
  const headers = new Headers(given)
  // The browser adds the type of the body by itself.
  for (const [name, value] of made.headers) if (!headers.has(name)) headers.set(name, value)
  complete.set(made, headers)
  return made
}

/** Headers may be given as an iterator, which can be read only once and is needed twice. */
const withHeaderList = <T extends { headers?: HeadersInit }>(init?: T): T | undefined =>
  init?.headers && typeof (init.headers as { next?: unknown }).next === 'function'
    ? { ...init, headers: [...(init.headers as Iterable<[string, string]>)] }
    : init

/**
 * A browser leaves headers such as Cookie and Set-Cookie out of what a page's scripts make, without a word. On a server a
 * worker reads and sets them all, and after this call also here.
 */
export function allowAllHeaders(): void {
  for (const { prototype } of [Request, Response]) {
    const native = Object.getOwnPropertyDescriptor(prototype, 'headers')!
    const clone: () => Request | Response = prototype.clone
    Object.defineProperties(prototype, {
      headers: {
        ...native,
        get() {
          return complete.get(this) ?? native.get?.call(this)
        },
      },
      clone: {
        value(this: Request | Response) {
          const copy = clone.call(this)
          complete.set(copy, new Headers(this.headers))
          return copy
        },
      },
    })
  }

  const { json } = Response
  Response.json = (data, given) => {
    const init = withHeaderList(given)
    return complement(json(data, init), init?.headers)
  }

  globalThis.Request = new Proxy(Request, {
    construct(target, [input, given]: ConstructorParameters<typeof Request>, newTarget) {
      let init = withHeaderList(given)
      // By itself the browser would take its own list, which still has what the script has deleted.
      if (input instanceof Request && !init?.headers) init = { ...init, headers: input.headers }
      return complement(Reflect.construct(target, [input, init], newTarget), init?.headers)
    },
  })
  globalThis.Response = new Proxy(Response, {
    construct(target, [body, given]: ConstructorParameters<typeof Response>, newTarget) {
      const init = withHeaderList(given)
      return complement(Reflect.construct(target, [body, init], newTarget), init?.headers)
    },
  })
}
