import type { ChatDisplayMessage } from './displayMessage'
import type { ChatSuggestion } from './suggestions'

const PLANS = ['Plan this for today', 'Plan this for tomorrow']

/** Suggested replies to an answer. They all work without a language model too. */
export function replySuggestions(answer: ChatDisplayMessage): ChatSuggestion[] {
  const { citations, actions, changeSets, error, streaming } = answer
  // "This" refers to the note that the answer cites, if there is only one.
  const noteIds = new Set(citations.map(({ itemId }) => itemId))
  const hasActed = actions.length > 0 || changeSets.length > 0
  if (noteIds.size !== 1 || hasActed || error !== null || streaming) return []
  return PLANS.map((prompt) => ({ key: prompt, label: prompt, prompt }))
}
