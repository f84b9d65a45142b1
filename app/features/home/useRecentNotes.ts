import { type RecentNote, recentNotesRead } from '@fendles/client/reads/recentNotes'
import { useReadWait } from '@fendles/design/skeleton/useReadWait'
import { lastScreen } from '../../base/frame/lastScreen'
import { type ReadResult, useRead } from '../../base/library/useRead'

const RECENT_NOTES = 12

/** `isWaiting` is true while placeholders are shown. */
export function useRecentNotes(): ReadResult<RecentNote[]> & { isWaiting: boolean } {
  const read = useRead(recentNotesRead(RECENT_NOTES))
  const hasNothing = read.data.length === 0 && !read.isFetched && !read.isError
  // While the picture of the last session covers the screen, placeholders would be invisible, and would then stay for
  // their minimum time.
  const isWaiting = useReadWait(hasNothing && !lastScreen.isShown())
  return { ...read, isWaiting }
}

/** Whether the recent notes have got their final height, so that the content below them won't jump. */
export function useAreRecentNotesSettled(): boolean {
  const { data, isFetched, isError, isWaiting } = useRecentNotes()
  return !isWaiting && (data.length > 0 || isFetched || isError)
}
