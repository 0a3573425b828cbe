/** The texts of a project by path. The paths come from a repository, so read them with `textOf`. */
export type Files = Readonly<Record<string, string>>

export const textOf = (files: Files, path: string): string | undefined =>
  Object.hasOwn(files, path) ? files[path] : undefined

export const dirname = (path: string): string => path.slice(0, Math.max(0, path.lastIndexOf('/')))

export const basename = (path: string): string => path.slice(path.lastIndexOf('/') + 1)

export function normalize(path: string): string {
  const kept: string[] = []
  for (const segment of path.split('/')) {
    if (segment === '..') kept.pop()
    else if (segment !== '' && segment !== '.') kept.push(segment)
  }
  return kept.join('/')
}

/** The folders around a path, from its own out to the root, which is "". */
export function foldersAround(path: string): string[] {
  const folder = dirname(path)
  return folder === '' ? [''] : [folder, ...foldersAround(folder)]
}

export const EXTENSIONS = ['', '.ts', '.tsx', '.js', '.jsx', '.mjs', '/index.ts', '/index.tsx', '/index.js']

export const isCodeFile = (path: string): boolean => /\.(m?[jt]sx?|c[jt]s)$/.test(path)

/** Whether an import names a file of the project rather than a package. */
export const isRelative = (specifier: string): boolean => /^[./]/.test(specifier)

/** The path that an import names. TypeScript files are also imported under the name that they compile to. */
export function resolveRelative(
  specifier: string,
  importer: string,
  exists: (path: string) => boolean,
): string | null {
  const base = normalize(specifier.startsWith('/') ? specifier : `${dirname(importer)}/${specifier}`)
  const asSource = base.replace(/\.m?js$/, '.ts').replace(/\.jsx$/, '.tsx')
  return [...EXTENSIONS.map((suffix) => base + suffix), asSource].find((path) => exists(path)) ?? null
}
