import { sourcesOf } from './sources.mjs'

/** The bundler tries "x.ts" before "x.web.tsx": such a twin would silently stay out of the web build. */
export function unusedTwins() {
  const paths = sourcesOf('src/apps/mobile/src').map(({ path }) => path)
  return paths
    .filter((path) => path.endsWith('.web.tsx') && paths.includes(path.replace(/\.web\.tsx$/, '.ts')))
    .map((path) => `${path} is never used: give the phone's module the ending .tsx too`)
}
