import type { ChatQuestion } from '@fendles/core/wire/chat'
import type { ChatStreamEvent } from '@fendles/core/wire/chatStream'

export type Listening = {
  onEvent(event: ChatStreamEvent): void
  signal: AbortSignal
}

/** How answers reach this device. Both streams resolve when they end. */
export type ChatStreams = {
  /** Asks. The same `clientRequestId` never asks twice, but brings the same turn again. */
  open(threadId: string, question: ChatQuestion, listening: Listening): Promise<void>
  /** Brings a turn again from its start, and then what follows. */
  resume(threadId: string, turnId: string, listening: Listening): Promise<void>
  /** The server may not have heard of the turn yet: then it never begins. */
  stop(threadId: string, turnId: string): Promise<unknown>
}
