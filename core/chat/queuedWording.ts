import { aiOff } from '../wording/aiOff'
import type { ChatQueueFailure, QueuedChatMessage } from './sendQueue'

const NOT_SENT: Record<ChatQueueFailure, string> = {
  expired: 'not sent — it waited more than a day, so we stopped trying',
  attempts: 'not sent — it failed several times in a row',
  thread_gone: 'not sent — this thread no longer exists',
  ai_off: `not sent · ${aiOff.needs('Chat', { where: true })}`,
  refused: 'not sent',
  stopped: 'not sent — you stopped it',
}

export function queuedChatRowView(
  { status, failureReason }: QueuedChatMessage,
  { isOnline }: { isOnline: boolean },
) {
  if (status === 'queued') {
    const statusLabel = isOnline ? 'waiting to be sent' : 'waiting for a connection'
    return { statusLabel, tone: 'waiting', canRetry: false } as const
  }
  return {
    statusLabel: NOT_SENT[failureReason ?? 'refused'],
    tone: 'attention',
    canRetry: failureReason !== 'thread_gone',
  } as const
}
