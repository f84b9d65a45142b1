import { type RecentNote, recentNotesRead } from '@fendles/client/reads/notes/recentNotes'
import { useReadWait } from '@fendles/design/skeleton/useReadWait'
import { useSyncExternalStore } from 'react'
import { lastScreen } from '../../base/frame/lastScreen'
import { type ReadResult, useRead } from '../../base/library/useRead'

export const homeNotesRead = () => recentNotesRead(12)

/** `isWaiting` is true while placeholders are shown. */
export function useRecentNotes(): ReadResult<RecentNote[]> & { isWaiting: boolean } {
  const read = useRead(homeNotesRead())
  const hasNothing = read.data.length === 0 && !read.isFetched && !read.isError
  // In browsers, a snapshot of the last session covers the screen while the app starts. Don't show placeholders behind
  // it: they stay for a minimum time, and could still be there when the snapshot disappears.
  const isCovered = useSyncExternalStore(lastScreen.subscribe, lastScreen.isShown)
  const isWaiting = useReadWait(hasNothing && !isCovered)
  return { ...read, isWaiting }
}

/** Whether the recent notes have got their final height, so that the content below them won't jump. */
export function useAreRecentNotesSettled(): boolean {
  const { data, isFetched, isError, isWaiting } = useRecentNotes()
  return !isWaiting && (data.length > 0 || isFetched || isError)
}
