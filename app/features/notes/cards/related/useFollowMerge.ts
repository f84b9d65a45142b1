import { replacePage } from '@fendles/app/base/frame/navigation/openPage'
import { useFreshRead } from '@fendles/app/base/library/useRead'
import { noteMergedIntoRead } from '@fendles/client/reads/mergedNotes'
import type { NoteId } from '@fendles/core/ids/recordId'
import { useIsFocused } from 'expo-router'
import { useEffect } from 'react'

/** The page of a note that became part of another goes there, on whichever device that was done. */
export function useFollowMerge(noteId: NoteId): void {
  const keptId = useFreshRead(noteMergedIntoRead(noteId))?.[0]?.id
  // A page that lies under others would replace the topmost one.
  const isFocused = useIsFocused()
  useEffect(() => {
    if (keptId && isFocused) replacePage(`/note/${keptId}`)
  }, [keptId, isFocused])
}
