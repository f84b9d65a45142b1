import type { ChatStreamEvent } from '@fendles/core/wire/chatStream'

type EventOf<Type extends ChatStreamEvent['type']> = Extract<ChatStreamEvent, { type: Type }>

type AnswerSoFar = {
  text: string
  citations: EventOf<'citations'>['citations']
  webSources: EventOf<'web_sources'>['sources']
}

export type LiveAnswer = ReturnType<typeof createLiveAnswer>

/** An answer that is still being written. New listeners first receive everything that was sent before. */
export function createLiveAnswer() {
  const soFar: AnswerSoFar = { text: '', citations: [], webSources: [] }
  const sentEvents: ChatStreamEvent[] = []
  const listeners = new Set<(event: ChatStreamEvent) => void>()

  function remember(event: ChatStreamEvent): void {
    const last = sentEvents.at(-1)
    // Joins the pieces, so that later listeners don't receive thousands of small events.
    if (event.type === 'delta' && last?.type === 'delta') {
      sentEvents[sentEvents.length - 1] = { type: 'delta', text: last.text + event.text }
    } else sentEvents.push(event)
  }

  return {
    soFar,

    tell(event: ChatStreamEvent): void {
      if (event.type === 'delta') soFar.text += event.text
      if (event.type === 'citations') soFar.citations = event.citations
      if (event.type === 'web_sources') soFar.webSources = event.sources
      remember(event)
      for (const listener of listeners) listener(event)
    },

    listen(listener: (event: ChatStreamEvent) => void): () => void {
      for (const event of sentEvents) listener(event)
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },
  }
}
