import { useLocalSearchParams } from 'expo-router'
import { TaskScreen } from '../../../features/tasks/page/TaskScreen'

export default function TaskRoute() {
  const { id } = useLocalSearchParams<{ id: string }>()
  return <TaskScreen key={id} taskId={id} />
}
