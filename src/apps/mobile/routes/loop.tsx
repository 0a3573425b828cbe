export { LoopModal as default } from '../src/tasks/loop/LoopModal'
