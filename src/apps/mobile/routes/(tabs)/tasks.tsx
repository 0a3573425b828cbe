export { TasksScreen as default } from '../../src/tasks/TasksScreen'
