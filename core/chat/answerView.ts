import { aiOff } from '../wording/aiOff'
import { nonEmptyCitations } from './citations'
import type { ChatDisplayMessage } from './displayMessage'
import { visibleWebSources } from './webSources'

export const CHAT_AI_OFF_NOTICE = aiOff.needs('Chat')
export const EMPTY_TURN_NOTICE = 'No answer came back for that.'

export const isUnderWay = ({ streaming, reconnecting }: ChatDisplayMessage) =>
  streaming || reconnecting

export function assistantResponseView(answer: ChatDisplayMessage) {
  const isLive = isUnderWay(answer)
  const { content, citations, webSources } = answer
  return {
    showMarkdown: isLive ? content !== '' : content.trim() !== '',
    showCitations: !isLive && nonEmptyCitations(citations).length > 0,
    showWebSources: !isLive && visibleWebSources(webSources).length > 0,
    failure: turnFailureView(answer),
    retryLabel: retryLabel(answer),
  }
}

function isBlankAssistantBubble(answer: ChatDisplayMessage): boolean {
  const { role, stopped, error, content, thinking, actions, changeSets } = answer
  if (role === 'user' || isUnderWay(answer) || stopped || error) return false
  if (content.trim() || thinking.trim()) return false
  const parts = [...actions, ...changeSets, ...answer.webSources]
  return parts.length === 0 && nonEmptyCitations(answer.citations).length === 0
}

export type TurnFailure = { message: string; aiOff: boolean }

function turnFailureView(answer: ChatDisplayMessage): TurnFailure | null {
  if (answer.aiOff && !isUnderWay(answer)) return { message: CHAT_AI_OFF_NOTICE, aiOff: true }
  const message = isBlankAssistantBubble(answer) ? EMPTY_TURN_NOTICE : answer.error
  return message ? { message, aiOff: false } : null
}

function retryLabel(answer: ChatDisplayMessage): string | null {
  if (isUnderWay(answer) || answer.aiOff) return null
  if (answer.stopped) return 'Regenerate'
  return turnFailureView(answer) ? 'Retry' : null
}
