import { type RecentNote, recentNotesRead } from '@fendles/client/reads/recentNotes'
import { useReadWait } from '@fendles/design/skeleton/useReadWait'
import { lastScreen } from '../../base/frame/lastScreen'
import { type ReadResult, useRead } from '../../base/library/useRead'

const RECENT_NOTES = 12

/** `isWaiting` while placeholders stand for them. */
export function useRecentNotes(): ReadResult<RecentNote[]> & { isWaiting: boolean } {
  const read = useRead(recentNotesRead(RECENT_NOTES))
  const hasNothing = read.data.length === 0 && !read.isFetched && !read.isError
  // Behind the picture of the last time nobody sees placeholders, and they would stay a moment longer.
  const isWaiting = useReadWait(hasNothing && !lastScreen.isShown())
  return { ...read, isWaiting }
}

/** Whether the recent notes have their place, so that what comes below them won't jump. */
export function useRecentNotesStand(): boolean {
  const { data, isFetched, isError, isWaiting } = useRecentNotes()
  return !isWaiting && (data.length > 0 || isFetched || isError)
}
