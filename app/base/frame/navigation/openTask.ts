import { router } from 'expo-router'

/** Goes to the page of a task. */
export function openTask({ id }: { id: string }): void {
  router.push(`/task/${id}`)
}

export function openDoneTasks(): void {
  router.push('/done')
}

/** Goes to the tab of all open tasks. */
export function openTasksTab(): void {
  router.navigate('/tasks')
}
