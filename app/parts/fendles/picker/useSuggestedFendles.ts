import { useStatus } from '@fendles/app/base/library/useClient'
import { useRead } from '@fendles/app/base/library/useRead'
import { noteTextRead } from '@fendles/client/reads/notes/notePage'
import { fendlesOfSimilarNotesRead } from '@fendles/client/reads/notes/similarNotes'
import type { NoteId } from '@fendles/core/ids/recordId'
import { at } from '@fendles/core/values/at'
import { useEffect, useState } from 'react'
import { useFendleTree } from '../fendleReads'
import { type Suggestion, suggestedFendles } from './pickerRules'

/** How long to wait for suggestions: about as long as the sheet takes to open. */
const SUGGESTIONS_TIMEOUT_MS = 500

/**
 * Fendles with notes like the one being filed. Null while loading. Empty unless exactly one note is
 * being filed. Late results are ignored, because they would move the rows under the finger.
 */
export function useSuggestedFendles(
  noteIds: readonly NoteId[] | null,
  currentIds: readonly string[],
): readonly Suggestion[] | null {
  const noteId = noteIds?.length === 1 ? at(noteIds, 0) : null
  const canSearch = useStatus().searchIndex === 'ready' && noteId !== null
  const tree = useFendleTree()
  const notes = useRead(canSearch ? noteTextRead(noteId) : null)
  const [note] = notes.data
  const text = note && `${note.title ?? ''} ${note.content}`
  const isTextLoaded = canSearch && text !== undefined
  const similar = useRead(isTextLoaded ? fendlesOfSimilarNotesRead(noteId, text) : null)
  const isLooking = canSearch && !(tree.isFetched && (isTextLoaded ? similar : notes).isFetched)

  const [found, setFound] = useState<readonly Suggestion[] | null>(null)
  if (found === null && !isLooking) setFound(suggestedFendles(similar.data, tree.data, currentIds))
  useEffect(() => {
    const timer = setTimeout(() => setFound((inTime) => inTime ?? []), SUGGESTIONS_TIMEOUT_MS)
    return () => clearTimeout(timer)
  }, [])
  return found
}
