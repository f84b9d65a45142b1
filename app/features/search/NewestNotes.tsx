import { sharedNoteCountRead } from '@fendles/client/reads/sharing/sharedNotes'
import type { SearchFilter } from '@fendles/core/search/searchQuestion'
import { SEPARATOR } from '@fendles/core/wording/typography'
import { AppText, EmptyState } from '@fendles/design'
import { SearchIcon } from '@fendles/design/glyphs/icons'
import { CouldNotRead } from '@fendles/design/lists/CouldNotRead'
import { ListSelectionEntry } from '@fendles/design/selection/listSelectionContext'
import { space } from '@fendles/design/tokens'
import { useQuery } from '@tanstack/react-query'
import { StyleSheet, View } from 'react-native'
import { openNote } from '../../base/frame/navigation/openNote'
import { useClient, useStatus } from '../../base/library/useClient'
import { useRead } from '../../base/library/useRead'
import { useOnline } from '../../base/platform/useOnline'
import { ResultRow } from './ResultRow'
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
  if (notes.length === 0) return <NoNotes filter={filter} narrowedTo={narrowedTo} />
  return (
    <View testID="newest-notes">
      <AppText type="headline" role="heading" aria-level={2} style={styles.head}>
        Newest notes
      </AppText>
      {/* Turns off selection, which only works with search results. */}
      <ListSelectionEntry value={null}>
        {notes.map((note) => (
          <ResultRow key={note.id} note={note} onPress={() => openNote(note.id)} />
        ))}
      </ListSelectionEntry>
    </View>
  )
}

function NoNotes({ filter: { fendleId, onlyHere = false }, narrowedTo }: Props) {
  const { firstLoadComplete } = useStatus()
  const isOnline = useOnline()
  const { data: shared, isFetched } = useRead(
    sharedNoteCountRead(
      fendleId ? { kind: 'fendle', scope: { fendleId, onlyHere } } : { kind: 'all' },
    ),
  )
  if (!firstLoadComplete)
    return <EmptyState glyph={SearchIcon} headline={fillingHeadline(isOnline)} />
  if (!isFetched) return null
  const hasOtherFilters = narrowedTo.length > (fendleId ? 1 : 0)
  if (shared[0]?.count && !hasOtherFilters)
    return (
      <EmptyState
        glyph={SearchIcon}
        headline={`No notes of your own ${fendleId ? 'here' : 'yet'}`}
        line="Search finds the notes that others share with you."
      />
    )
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

const styles = StyleSheet.create({ head: { paddingTop: space.s5, paddingBottom: space.s1 } })
