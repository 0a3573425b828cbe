export { LoopModal as default } from '../src/loop/LoopModal'
