import type { ChatDisplayMessage } from './displayMessage'
import type { ChatSuggestion } from './suggestions'

const PLANS = ['Plan this for today', 'Plan this for tomorrow']

/** What one can say to an answer. All of it works without a model too. */
export function replySuggestions(answer: ChatDisplayMessage): ChatSuggestion[] {
  const { citations, actions, changeSets, error, streaming } = answer
  // "This" is the one note that an answer names.
  const noteIds = new Set(citations.map(({ itemId }) => itemId))
  const hasActed = actions.length > 0 || changeSets.length > 0
  if (noteIds.size !== 1 || hasActed || error !== null || streaming) return []
  return PLANS.map((prompt) => ({ key: prompt, label: prompt, prompt }))
}
