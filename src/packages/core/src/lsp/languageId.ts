const SCRIPT_IDS = new Map([
  ['tsx', 'typescriptreact'],
  ['jsx', 'javascriptreact'],
  ['js', 'javascript'],
  ['mjs', 'javascript'],
  ['cjs', 'javascript'],
])

/** Files that end in ".json" and yet may hold comments. */
const COMMENTED_JSON = /(^|\/)(\.vscode\/(settings|tasks|launch|extensions)|[tj]sconfig(\.[^/]+)?)\.json$/i

/** What the server of a language family calls the language of a file. */
export function languageId(lang: string, path: string): string {
  const extension = path.slice(path.lastIndexOf('.') + 1).toLowerCase()
  if (lang === 'ts') return SCRIPT_IDS.get(extension) ?? 'typescript'
  if (lang === 'css' && (extension === 'scss' || extension === 'less')) return extension
  if (lang === 'json' && (extension === 'jsonc' || COMMENTED_JSON.test(path))) return 'jsonc'
  return lang === 'shell' ? 'shellscript' : lang
}
