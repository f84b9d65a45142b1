import { openPage } from './openPage'
import { openTab } from './openTab'

export function openTask({ id }: { id: string }): void {
  openPage(`/task/${id}`)
}

export function openDoneTasks(): void {
  openPage('/done')
}

export function openTasksTab(): void {
  openTab('tasks')
}
