export { LimitsScreen as default } from '../src/limits/LimitsScreen'
