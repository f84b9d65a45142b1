import { recentNotesRead } from '@fendles/client/reads/recentNotes'
import { failure } from '@fendles/core/wording/failure'
import { EmptyState } from '@fendles/design'
import { NotesKindIcon } from '@fendles/design/glyphs/icons'
import { useReadWait } from '@fendles/design/skeleton/useReadWait'
import { useStatus } from '../library/useClient'
import { useRead } from '../library/useRead'
import { HomeRecentSkeleton } from './HomeRecentSkeleton'
import type { HomeSectionProps } from './HomeSectionProps'
import { homeRecentWaitLine } from './homeRecentWaitLine'
import { RecentNotesRow } from './RecentNotesRow'

const RECENT_NOTES = 12

export function RecentNotes(props: HomeSectionProps) {
  const { data: notes, isFetched, isError, refetch } = useRead(recentNotesRead(RECENT_NOTES))
  const library = useStatus()
  const isWaiting = useReadWait(!isFetched && !isError)
  if (notes.length > 0) return <RecentNotesRow {...props} notes={notes} />
  if (isError) {
    return (
      <EmptyState
        glyph={NotesKindIcon}
        headline={failure({ verb: 'read', object: 'your notes' })}
        action={{ label: 'Try again', onPress: refetch }}
      />
    )
  }
  if (!isFetched) return isWaiting && <HomeRecentSkeleton line={homeRecentWaitLine(library)} />
  return (
    <EmptyState
      glyph={NotesKindIcon}
      headline="Nothing saved yet"
      line="Your newest notes show here, on every device you sign in to."
    />
  )
}
