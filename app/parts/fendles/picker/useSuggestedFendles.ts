import { noteWordsRead } from '@fendles/client/reads/notePage'
import { fendlesOfSimilarNotesRead } from '@fendles/client/reads/similarNotes'
import { useStatus } from '../../../base/library/useClient'
import { useRead } from '../../../base/library/useRead'
import { useFendleTree } from '../fendleReads'
import { type Suggestion, suggestedFendles } from './pickerRules'

/** Fendles on which there are notes like this one. None for what is no note. */
export function useSuggestedFendles(
  noteId: string | null,
  currentIds: readonly string[],
): Suggestion[] {
  const canSearch = useStatus().searchIndex === 'ready' && noteId !== null
  const { data: tree } = useFendleTree()
  const { data: notes } = useRead(canSearch ? noteWordsRead(noteId) : null)
  const words = notes[0] && `${notes[0].title ?? ''} ${notes[0].content}`
  const isKnown = canSearch && words !== undefined
  const { data: similar } = useRead(isKnown ? fendlesOfSimilarNotesRead(noteId, words) : null)
  return suggestedFendles(similar, tree, currentIds)
}
