// Every area of a runner, by alphabet; `area.ts` says how to write one.

export { capacity } from './areas/capacity'
export { changes } from './areas/changes'
export { codeMap } from './areas/codeMap'
export { flows } from './areas/flows'
export { gates } from './areas/gates'
export { health } from './areas/health'
export { runs } from './areas/runs'
export { sessions } from './areas/sessions'
export { shells } from './areas/shells'
export { transcripts } from './areas/transcripts'
export { work } from './areas/work'
export { workspaces } from './areas/workspaces'
