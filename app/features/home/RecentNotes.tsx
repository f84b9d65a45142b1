import type { LibraryStatus } from '@fendles/client/library/statusStore'
import { anyNoteRead } from '@fendles/client/reads/notes/recentNotes'
import { EmptyState } from '@fendles/design'
import { NotesKindIcon } from '@fendles/design/glyphs/icons'
import { CouldNotRead } from '@fendles/design/lists/CouldNotRead'
import { useState } from 'react'
import type { Moment } from '../../base/dates/useMoment'
import { openNewNote } from '../../base/frame/navigation/openNewNote'
import { openPage } from '../../base/frame/navigation/openPage'
import { downloadTrouble } from '../../base/library/syncStatus'
import { useStatus } from '../../base/library/useClient'
import { useRead } from '../../base/library/useRead'
import { useProgressByNote } from '../../parts/notes/progress/useProgressByNote'
import { SharedWithMeList } from '../../parts/sharing/SharedWithMeList'
import { useSharedWithMe } from '../../parts/sharing/useSharedWithMe'
import { HomeRecentSkeleton } from './HomeRecentSkeleton'
import { RecentNotesRow } from './RecentNotesRow'
import { useRecentNotes } from './useRecentNotes'

export function RecentNotes(props: Moment) {
  const { data: notes, isFetched, isError, isWaiting, refetch } = useRecentNotes()
  const library = useStatus()
  const progressByNote = useProgressByNote()
  const [isRetrying, setRetrying] = useState(false)
  if (isWaiting) return <HomeRecentSkeleton line={waitLine(library)} />
  if (notes.length > 0)
    return <RecentNotesRow {...props} notes={notes} progressByNote={progressByNote} />
  if (library.isDownloadLarge) return <HomeRecentSkeleton line="Downloading your notes…" />
  if (isFetched) return <NoRecentNotes />
  // `isRetrying` keeps the error on the screen until the retry has a result.
  if (!isError && !isRetrying) return null
  const retry = () => {
    setRetrying(true)
    refetch()
  }
  return <CouldNotRead glyph={NotesKindIcon} object="your notes" onRetry={retry} />
}

function NoRecentNotes() {
  const { data: saved, isFetched } = useRead(anyNoteRead())
  const shared = useSharedWithMe()
  if (!isFetched || !shared.isFetched) return null
  const hasShared = shared.fendles.length + shared.notes.length > 0
  if (hasShared) return <SharedWithMeList title="Shared with you" {...shared} />
  const write = { label: 'New note', onPress: () => openNewNote() }
  const bring = { label: 'Import notes', onPress: () => openPage('/settings/import') }
  return (
    <EmptyState
      glyph={NotesKindIcon}
      headline={saved.length > 0 ? 'No recent notes' : 'Nothing saved yet'}
      line="Your newest notes show here, on every device you sign in to."
      action={write}
      otherAction={saved.length === 0 ? bring : undefined}
      testID="no-recent-notes"
    />
  )
}

function waitLine(library: LibraryStatus): string {
  if (library.firstLoadComplete) return 'Loading what you saved…'
  const trouble = downloadTrouble(library)
  return trouble ? `${trouble.title}.` : 'Getting your library back from the server…'
}
