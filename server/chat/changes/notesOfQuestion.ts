import { idFrom, type NoteId } from '@fendles/core/ids/recordId'
import type { ChatCitation } from '@fendles/core/wire/chatStream'
import { turnsBefore } from '../model/earlierTurns'
import type { Turn } from '../turns'

/**
 * The notes that "this" means in a question: those mentioned in the question, or else the note that
 * the previous answer cited, if it cited only one.
 */
export function notesOfQuestion(turn: Turn): NoteId[] {
  const { referencedItemIds = [] } = turn.question
  if (referencedItemIds.length > 0) return referencedItemIds
  const [previous] = turnsBefore(turn, 1)
  const cited: ChatCitation[] = JSON.parse(previous?.citations ?? '[]')
  return cited.length === 1 ? cited.map(({ itemId }) => idFrom(itemId)) : []
}
