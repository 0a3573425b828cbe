export { NewTaskScreen as default } from '../src/tasks/NewTaskScreen'
