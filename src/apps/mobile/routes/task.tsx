export { TaskScreen as default } from '../src/tasks/view/TaskScreen'
