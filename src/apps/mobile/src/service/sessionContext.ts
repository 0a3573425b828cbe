/** As whom a request goes to the service. Read when the request is built, and never kept. */
export interface SessionContext {
  token: string | null
  orgId: string | null
}

let read = (): SessionContext => ({ token: null, orgId: null })

export const getSessionContext = (): SessionContext => read()

/** The session store names itself here, so that what it calls can ask for the context without importing it. */
export function readSessionContextFrom(reader: () => SessionContext): void {
  read = reader
}

/** The headers that carry the session; a cookie session without a workspace needs none. */
export function sessionHeaders({ token, orgId } = getSessionContext()): Record<string, string> {
  return {
    ...(token && { authorization: `Bearer ${token}` }),
    ...(orgId && { 'x-qv-org': orgId }),
  }
}
