// The git library expects Node's Buffer as a global.
export { Buffer } from 'buffer'
