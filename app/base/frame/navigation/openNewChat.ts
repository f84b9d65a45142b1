import { openPage } from './openPage'

/** Opens a new conversation from the list of conversations. Unlike that of `openAsk`, this page suggests questions. */
export function openNewChat(): void {
  openPage('/chat')
}
