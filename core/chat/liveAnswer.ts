import type { AppliedChatAction, ProposedChanges } from '../wire/chat'
import type { ChatCitation, ChatStreamEvent, ChatWebSource } from '../wire/chatStream'

/** An answer as streamed so far. */
export type ChatAssistantState = {
  text: string
  citations: ChatCitation[]
  status: 'streaming' | 'reconnecting' | 'done' | 'error' | 'stopped'
  errorMessage: string | null
  /**
   * "stream": the server gave up or refused the request. "connection": the rest of the answer couldn't be received, but
   * the server may have it.
   */
  errorKind: 'stream' | 'connection' | null
  errorCode: string | null
  actions: AppliedChatAction[]
  changeSets: ProposedChanges[]
  toolStatus: { name: string } | null
  phase: { name: string } | null
  thinking: string
  webSources: ChatWebSource[]
  /**
   * After the stream restarts from the beginning, its text is collected here until it is as long as the text already
   * shown.
   */
  replayText: string | null
}

export const NO_ANSWER_YET: ChatAssistantState = Object.freeze({
  text: '',
  citations: [],
  status: 'streaming',
  errorMessage: null,
  errorKind: null,
  errorCode: null,
  actions: [],
  changeSets: [],
  toolStatus: null,
  phase: null,
  thinking: '',
  webSources: [],
  replayText: null,
})

export function isLive({ status }: ChatAssistantState): boolean {
  return status === 'streaming' || status === 'reconnecting'
}

export function applyChatEvent(
  answer: ChatAssistantState,
  event: ChatStreamEvent,
): ChatAssistantState {
  switch (event.type) {
    case 'heartbeat':
      return answer
    case 'turn_start':
      // The text already shown stays until the restarted stream has caught up.
      return event.resumed ? { ...NO_ANSWER_YET, text: answer.text, replayText: '' } : answer
    case 'delta':
      return withText(answer, event.text)
    case 'citations':
      return { ...answer, citations: event.citations }
    case 'web_sources':
      return { ...answer, webSources: event.sources }
    case 'thinking':
      return { ...answer, thinking: answer.thinking + event.text }
    case 'tool_call':
      return { ...answer, toolStatus: stepAfter(event) }
    case 'phase':
      return { ...answer, phase: stepAfter(event) }
    case 'action_applied': {
      const { type, ...applied } = event
      return { ...answer, actions: [...answer.actions, applied] }
    }
    case 'change_set_proposed': {
      const { changeSetId, title, actionCount } = event
      const proposed = { changeSetId, title, actionCount }
      return { ...answer, changeSets: [...answer.changeSets, proposed] }
    }
    case 'done':
      return endAnswer(answer, { status: 'done' })
    case 'error':
      return endAnswer(answer, {
        status: 'error',
        errorMessage: event.message,
        errorKind: 'stream',
        errorCode: event.error ?? null,
      })
  }
}

export function endAnswer(
  answer: ChatAssistantState,
  end: Partial<ChatAssistantState> & { status: 'done' | 'error' | 'stopped' },
): ChatAssistantState {
  return { ...answer, ...end, toolStatus: null, replayText: null }
}

function withText(answer: ChatAssistantState, more: string): ChatAssistantState {
  if (answer.replayText === null) return { ...answer, text: answer.text + more }
  const replayText = answer.replayText + more
  return replayText.length < answer.text.length
    ? { ...answer, replayText }
    : { ...answer, text: replayText, replayText: null }
}

function stepAfter({ name, status }: { name: string; status: string }) {
  return status === 'started' ? { name } : null
}
