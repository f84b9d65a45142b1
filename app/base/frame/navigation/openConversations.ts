import { router } from 'expo-router'

/** Goes to the list of all conversations. */
export function openConversations(): void {
  router.push('/chat/history')
}
