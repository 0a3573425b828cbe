import { clip } from '../../text/wording'

/** The first line that is not blank, trimmed. */
export const firstWords = (text: string): string => /\S[^\n]*/.exec(text)?.[0].trim() ?? ''

export const NEW_TASK = 'New task'

/** The given title, else the first line of what was said, else the title of a new task. */
export const titleOf = (title: string | undefined, said = ''): string =>
  title?.trim() || clip(firstWords(said), 80) || NEW_TASK

/** The last folder of a project's path, on any system. */
export const projectNameOf = (path?: string): string | undefined =>
  path ? path.replace(/\/+$/, '').split(/[/\\]/).at(-1) || path : undefined

/** An absolute path inside the project, from the project's root on. Any other path stays as it is. */
export function relPath(path: string, root?: string): string {
  if (!root || !path.startsWith('/')) return path
  const start = `${root.replace(/\/+$/, '')}/`
  return path.startsWith(start) ? path.slice(start.length) : path
}
