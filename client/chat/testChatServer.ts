import type { ChatQuestion } from '@fendles/core/wire/chat'
import type { ChatStreamEvent } from '@fendles/core/wire/chatStream'
import type { ChatStreams, Listening } from './chatStreams'

type Turn = { threadId: string; question: ChatQuestion; events: ChatStreamEvent[] }
type Connection = Listening & { turnId: string; end(failure?: unknown): void }

const isLast = ({ type }: ChatStreamEvent) => type === 'done' || type === 'error'

export function openTestChatServer() {
  const turns = new Map<string, Turn>()
  const connections = new Set<Connection>()
  const listeners = new Set<() => void>()
  const stopped: string[] = []
  let requestError: unknown = null
  let isOnline = true

  function connect(turnId: string, listening: Listening, resumed: boolean): Promise<void> {
    return new Promise((resolve, reject) => {
      const end = (failure?: unknown) => {
        connections.delete(connection)
        if (failure) reject(failure)
        else resolve()
      }
      const connection = { ...listening, turnId, end }
      connections.add(connection)
      listening.signal.addEventListener('abort', () => end(new Error('Stopped.')))
      listening.onEvent({ type: 'turn_start', turnId, messageId: turnId, resumed })
      const pastEvents = turns.get(turnId)?.events ?? []
      for (const event of pastEvents) listening.onEvent(event)
      if (pastEvents.some(isLast)) end()
    })
  }

  const streams: ChatStreams = {
    async open(threadId, question, listening) {
      if (requestError) throw requestError
      const id = question.clientRequestId
      const resumed = turns.has(id)
      const isAsked = !stopped.includes(id) || question.sentAgain
      if (!resumed && isAsked) turns.set(id, { threadId, question, events: [] })
      await connect(id, listening, resumed)
    },
    async resume(_threadId, turnId, listening) {
      if (requestError) throw requestError
      await connect(turnId, listening, true)
    },
    async stop(_threadId, turnId) {
      stopped.push(turnId)
    },
  }

  return {
    streams,
    network: {
      isOnline: () => isOnline,
      subscribe(listener: () => void) {
        listeners.add(listener)
        return () => listeners.delete(listener)
      },
    },
    stopped,
    listening: () => connections.size,
    turnIds: () => [...turns.keys()],

    asked: () => [...turns.values()].map(({ question }) => question.content),

    setOnline(next: boolean): void {
      isOnline = next
      requestError = next ? null : { kind: 'network' }
      for (const listener of listeners) listener()
    },

    failWith(next: unknown): void {
      requestError = next
    },

    /** Streams more of the answer to a question. */
    say(content: string, ...events: ChatStreamEvent[]): void {
      for (const [id, { question, events: pastEvents }] of turns) {
        if (question.content !== content) continue
        pastEvents.push(...events)
        for (const connection of [...connections].filter(({ turnId }) => turnId === id)) {
          for (const event of events) connection.onEvent(event)
          if (events.some(isLast)) connection.end()
        }
      }
    },

    /** Breaks every connection without a network event. */
    cut(): void {
      for (const connection of connections) connection.end(new TypeError('terminated'))
    },
  }
}
