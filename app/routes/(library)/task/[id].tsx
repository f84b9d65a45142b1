import { TaskScreen } from '@fendles/app/features/tasks/page/TaskScreen'
import type { ThingId } from '@fendles/core/ids/recordId'
import { useLocalSearchParams } from 'expo-router'

export default function TaskRoute() {
  const { id } = useLocalSearchParams<{ id: ThingId }>()
  return <TaskScreen key={id} taskId={id} />
}
