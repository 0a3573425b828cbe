// Every area of a runner, by alphabet; `area.ts` says how to write one.
export { codeMap } from './areas/codeMap'
export { flows } from './areas/flows'
export { gates } from './areas/gates'
export { health } from './areas/health'
export { runs } from './areas/runs'
export { sessions } from './areas/sessions'
export { shells } from './areas/shells'
export { workspaces } from './areas/workspaces'
