import { openPage } from './openPage'
import { openTab } from './openTab'

/** Goes to the page of a task. */
export function openTask({ id }: { id: string }): void {
  openPage(`/task/${id}`)
}

export function openDoneTasks(): void {
  openPage('/done')
}

/** Goes to the tab of all open tasks. */
export function openTasksTab(): void {
  openTab('tasks')
}
