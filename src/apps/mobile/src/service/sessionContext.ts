/** As whom a request goes to the service. Read when the request is built, and never kept. */
export interface SessionContext {
  token: string | null
  orgId: string | null
}

let read = (): SessionContext => ({ token: null, orgId: null })

export const getSessionContext = (): SessionContext => read()

/** For the session store. It does not have to be imported by those who ask for the context, and may use them itself. */
export function readSessionContextFrom(reader: () => SessionContext): void {
  read = reader
}

/** Whether a header can carry an id. With one that cannot, every request of the session would fail, and a socket throw. */
export const fitsHeader = (id: string): boolean => /^[!-~]+$/.test(id)

/** The headers that carry the session; a cookie session without a workspace needs none. */
export function sessionHeaders({ token, orgId } = getSessionContext()): Record<string, string> {
  return {
    ...(token && { authorization: `Bearer ${token}` }),
    ...(orgId && { 'x-qv-org': orgId }),
  }
}
