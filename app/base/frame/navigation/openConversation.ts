import { router } from 'expo-router'

export function openConversation(threadId: string): void {
  router.push({ pathname: '/chat/[threadId]', params: { threadId } })
}
