import type { ChatQuestion } from '@fendles/core/wire/chat'
import type { ChatStreamEvent } from '@fendles/core/wire/chatStream'

export type Listening = {
  onEvent(event: ChatStreamEvent): void
  signal: AbortSignal
}

/** How answers reach this device. The promises of `open` and `resume` resolve when the stream ends. */
export type ChatStreams = {
  /** Asks a question. Repeating a `clientRequestId` doesn't ask again, but streams the same turn. */
  open(threadId: string, question: ChatQuestion, listening: Listening): Promise<void>
  /** Streams a turn from its start, including what this device has already received. */
  resume(threadId: string, turnId: string, listening: Listening): Promise<void>
  /** Stops a turn. This also works before the server has received the question, which it then never answers. */
  stop(threadId: string, turnId: string): Promise<unknown>
}
