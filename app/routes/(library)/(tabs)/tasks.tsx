import { TasksScreen } from '../../../tasks/lists/TasksScreen'

export default TasksScreen
