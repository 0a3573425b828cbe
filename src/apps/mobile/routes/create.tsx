export { CreateModal as default } from '../src/canvas/CreateModal'
