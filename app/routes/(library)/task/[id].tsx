import type { ThingId } from '@fendles/core/ids/recordId'
import { useLocalSearchParams } from 'expo-router'
import { TaskScreen } from '../../../features/tasks/page/TaskScreen'

export default function TaskRoute() {
  const { id } = useLocalSearchParams<{ id: ThingId }>()
  return <TaskScreen key={id} taskId={id} />
}
