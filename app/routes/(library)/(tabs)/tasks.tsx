import { TasksScreen } from '../../../features/tasks/lists/TasksScreen'

export default TasksScreen
