// Every area of a runner, by alphabet; `area.ts` says how to write one.
export { changes } from './areas/changes'

export { capacity } from './areas/capacity'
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
