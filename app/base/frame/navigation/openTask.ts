import { openPage } from './openPage'
import { openTab } from './openTab'

/** Opens the page of a task. */
export function openTask({ id }: { id: string }): void {
  openPage(`/task/${id}`)
}

export function openDoneTasks(): void {
  openPage('/done')
}

/** Opens the Tasks tab. */
export function openTasksTab(): void {
  openTab('tasks')
}
