// Restores whether the phone's model is in use, which the task skill needs also when the app opens here.
import '../src/chatTarget/chatExecution'

export { TodoScreen as default } from '../src/todo/TodoScreen'
