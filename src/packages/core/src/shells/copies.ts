import { filled } from '../read'
import type { ShellDoc } from './shellDoc'

/** The id of the plugin that contributed a shell, or null. */
export const shellPlugin = (doc: ShellDoc): string | null => filled(doc.meta?.plugin) ?? null

/** A plugin's shell is changed only in a copy. */
export const isReadOnlyShell = (doc: ShellDoc): boolean => shellPlugin(doc) !== null

/** A copy that is the person's own: no plugin's, and not shared. It is not checked until it is next read. */
export function duplicateShellDoc(doc: ShellDoc, name: string, id: string): ShellDoc {
  const { updatedAt: _updatedAt, ...kept } = doc
  const { plugin: _plugin, share: _share, ...meta } = doc.meta ?? {}
  return { ...kept, id, name, meta: { ...meta, copyOf: doc.id } }
}
