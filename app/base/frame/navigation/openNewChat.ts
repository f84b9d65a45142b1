import { openPage } from './openPage'

export function openNewChat(): void {
  openPage('/chat')
}
