import type { SearchFilter } from '@fendles/core/search/searchQuestion'
import { SEPARATOR } from '@fendles/core/wording/typography'
import { EmptyState } from '@fendles/design'
import { SearchIcon } from '@fendles/design/glyphs/icons'
import { CouldNotRead } from '@fendles/design/lists/CouldNotRead'
import { ListSelectionEntry } from '@fendles/design/selection/listSelectionContext'
import { useQuery } from '@tanstack/react-query'
import { View } from 'react-native'
import { openNote } from '../../base/frame/navigation/openNote'
import { useClient, useStatus } from '../../base/library/useClient'
import { useOnline } from '../../base/platform/useOnline'
import { BandLabel } from './BandLabel'
import { ResultRow } from './ResultRow'
import { SharedNoteRow } from './SharedNoteRow'
import { newestNotesQuery } from './searchQueries'
import { fillingHeadline } from './standIn'

type Props = {
  filter: SearchFilter
  /** The active filters as text. */
  narrowedTo: readonly string[]
}

/** Shown before the person types, because recent notes are searched for most often. */
export function NewestNotes({ filter, narrowedTo }: Props) {
  const isFiltered = narrowedTo.length > 0
  const newest = newestNotesQuery(useClient(), filter, { isFiltered })
  const { data: notes, isError, refetch } = useQuery(newest)
  if (isError && !notes) {
    return <CouldNotRead glyph={SearchIcon} object="your notes" onRetry={() => void refetch()} />
  }
  if (!notes) return null
  const { own, shared } = notes
  if (own.length + shared.length === 0) return <NoNotes narrowedTo={narrowedTo} />
  return (
    <View testID="newest-notes">
      {own.length > 0 && <BandLabel label="Newest notes" />}
      {/* Turns off selection, which only works with search results. */}
      <ListSelectionEntry value={null}>
        {own.map((note) => (
          <ResultRow key={note.id} note={note} onPress={() => openNote(note.id)} />
        ))}
      </ListSelectionEntry>
      {shared.length > 0 && <BandLabel label="Shared with you" />}
      {shared.map((note) => (
        <SharedNoteRow key={note.id} note={note} />
      ))}
    </View>
  )
}

function NoNotes({ narrowedTo }: Pick<Props, 'narrowedTo'>) {
  const { firstLoadComplete } = useStatus()
  const isOnline = useOnline()
  if (!firstLoadComplete)
    return <EmptyState glyph={SearchIcon} headline={fillingHeadline(isOnline)} />
  if (narrowedTo.length > 0)
    return (
      <EmptyState glyph={SearchIcon} headline="No notes found" line={narrowedTo.join(SEPARATOR)} />
    )
  return (
    <EmptyState
      glyph={SearchIcon}
      headline="Nothing to find yet"
      line="Search finds notes, tasks, places, people and what was said in recordings."
    />
  )
}
