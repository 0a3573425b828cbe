/** What is null, undefined or empty stays out of the address. */
type Value = string | number | null | undefined

/** An address inside the app, with its parameters in the given order. */
export function linkTo(path: string, params: Readonly<Record<string, Value>> = {}): string {
  const query = Object.entries(params)
    .filter(([, value]) => value != null && value !== '')
    .map(([name, value]) => `${name}=${encodeURIComponent(String(value))}`)
    .join('&')
  return query ? `${path}?${query}` : path
}

/** A path of this app and no other address: two slashes name a host. A backslash counts as one, a tab as nothing. */
export const isInAppPath = (path: string) => /^\/(?![/\\])[^\t\r\n]*$/.test(path)

const route =
  <Name extends string>(path: string) =>
  (params?: { [name in Name]?: Value }) =>
    linkTo(path, params)

/** The routes that take parameters: `router.push(links.term({ node, ws }))`. The others are written as they are. */
export const links = {
  home: route<'q' | 'ask'>('/'),
  approvals: route<'ask'>('/zavivedod'),
  capture: route<'incoming'>('/capture'),
  files: route<'node' | 'ws' | 'view'>('/files'),
  knowledge: route<'doc' | 'ord'>('/knowledge'),
  machine: route<'node'>('/machine'),
  models: route<'scope' | 'node'>('/models'),
  newTask: route<'node' | 'ws' | 'prompt'>('/new-task'),
  note: route<'local' | 'guest' | 'mode'>('/note'),
  pair: route<'c'>('/pair'),
  permissions: route<'first'>('/permissions'),
  propose: route<'node' | 'ws' | 'target'>('/propose'),
  pult: route<'id'>('/pult'),
  switcher: route<'find'>('/switch'),
  task: route<'node' | 'kind' | 'id' | 'sid' | 'ws' | 'agent' | 'title' | 'shell'>('/task'),
  term: route<'node' | 'ws' | 'cmd' | 'sid' | 'resume' | 'draft' | 'attached'>('/term'),
  surface: (id: string) => `/s/${encodeURIComponent(id)}`,
  talk: (id: string) => `/talk/${encodeURIComponent(id)}`,
}
