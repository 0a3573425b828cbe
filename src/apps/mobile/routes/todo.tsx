export { TodoScreen as default } from '../src/todo/TodoScreen'
