import { noteTextRead } from '@fendles/client/reads/notePage'
import { fendlesOfSimilarNotesRead } from '@fendles/client/reads/similarNotes'
import type { NoteId } from '@fendles/core/ids/recordId'
import { at } from '@fendles/core/values/at'
import { useStatus } from '../../../base/library/useClient'
import { useRead } from '../../../base/library/useRead'
import { useFendleTree } from '../fendleReads'
import { type Suggestion, suggestedFendles } from './pickerRules'

/** Fendles on which there are notes like this one. None for several, and for what is no note. */
export function useSuggestedFendles(
  noteIds: readonly NoteId[] | null,
  currentIds: readonly string[],
): Suggestion[] {
  const noteId = noteIds?.length === 1 ? at(noteIds, 0) : null
  const canSearch = useStatus().searchIndex === 'ready' && noteId !== null
  const { data: tree } = useFendleTree()
  const { data: notes } = useRead(canSearch ? noteTextRead(noteId) : null)
  const text = notes[0] && `${notes[0].title ?? ''} ${notes[0].content}`
  const isKnown = canSearch && text !== undefined
  const { data: similar } = useRead(isKnown ? fendlesOfSimilarNotesRead(noteId, text) : null)
  return suggestedFendles(similar, tree, currentIds)
}
