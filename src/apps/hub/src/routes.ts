/**
 * Handlers by method and path, as in "GET /api/nodes/:id". "ANY" takes every method, and a final "*" any rest of the
 * path. Where several fit, the order in which they were written does not count: read from the left, a fixed word
 * goes before a `:name`, and that before "*".
 */
export type Routes<Handler> = Record<string, Handler>

type Router<Handler> = (
  method: string,
  path: string,
) => { handler: Handler; params: Record<string, string> } | null

/** Something of one area, with that area's name. */
export type OfArea<T> = [area: string, table: Record<string, T> | undefined]

/** Joins the areas' tables. Throws when a name stands twice, since one would silently hide the other. */
export function joinTables<T>(tables: OfArea<T>[], identityOf = (name: string) => name): Map<string, T> {
  const owners = new Map<string, string>()
  const joined = new Map<string, T>()
  for (const [area, table = {}] of tables) {
    for (const [name, value] of Object.entries(table)) {
      const owner = owners.get(identityOf(name))
      if (owner) throw new Error(`"${name}" stands twice: in ${owner} and in ${area}.`)
      owners.set(identityOf(name), area)
      joined.set(name, value)
    }
  }
  return joined
}

export function makeRouter<Handler>(tables: OfArea<Handler>[]): Router<Handler> {
  const routes = [...joinTables(tables, (name) => name.replace(/\/:[^/]+/g, '/:'))]
    .map(([name, handler]) => {
      const [, method, pattern] = /^(GET|POST|PUT|PATCH|DELETE|ANY) (\/\S*)$/.exec(name) ?? []
      if (!method || !pattern) throw new Error(`"${name}" is not a method and a path.`)
      const parts = pattern.split('/')
      const looseness = parts.map((part) => (part === '*' ? 3 : part.startsWith(':') ? 2 : 1)).join('')
      return { method, parts, handler, rank: `${looseness}0${Number(method === 'ANY')}` }
    })
    .sort((a, b) => a.rank.localeCompare(b.rank))

  return (method, path) => {
    const given = path.split('/')
    for (const route of routes) {
      const params = route.method === method || route.method === 'ANY' ? match(route.parts, given) : null
      if (params) return { handler: route.handler, params }
    }
    return null
  }
}

function match(wanted: string[], given: string[]): Record<string, string> | null {
  const params: Record<string, string> = {}
  for (const [at, part] of wanted.entries()) {
    if (part === '*') {
      params.rest = given
        .slice(at)
        .map((one) => `/${one}`)
        .join('')
      return params
    }
    const text = given[at]
    if (text === undefined) return null
    if (part.startsWith(':')) {
      const value = decoded(text)
      if (!value) return null
      params[part.slice(1)] = value
    } else if (part !== text) return null
  }
  return wanted.length === given.length ? params : null
}

function decoded(text: string): string {
  try {
    return decodeURIComponent(text)
  } catch {
    return ''
  }
}
