import { replacePage } from '@fendles/app/base/frame/navigation/openPage'
import { useFreshRead } from '@fendles/app/base/library/useRead'
import { noteMergedIntoRead } from '@fendles/client/reads/notes/mergedNotes'
import type { NoteId } from '@fendles/core/ids/recordId'
import { useIsFocused } from 'expo-router'
import { useEffect } from 'react'

/**
 * If the open note is merged into another one, on any device, this opens the other note instead. Not while the person is
 * writing, because what they write after the merge brings this note back.
 */
export function useFollowMerge(noteId: NoteId, { isWriting }: { isWriting: boolean }): void {
  const mergedIntoId = useFreshRead(noteMergedIntoRead(noteId))?.[0]?.id
  // Wait until this note is the topmost page, because `replacePage` replaces whichever page is on top.
  const isFocused = useIsFocused()
  useEffect(() => {
    if (mergedIntoId && isFocused && !isWriting) replacePage(`/note/${mergedIntoId}`)
  }, [mergedIntoId, isFocused, isWriting])
}
