import { router } from 'expo-router'

/** Goes to the page that begins a conversation, with what one could ask. */
export function openNewChat(): void {
  router.push('/chat')
}
