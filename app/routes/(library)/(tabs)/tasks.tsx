import { TasksScreen } from '@fendles/app/features/tasks/lists/TasksScreen'

export default TasksScreen
