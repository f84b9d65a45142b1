import { AppText, EmptyState } from '@fendles/design'
import { SearchIcon } from '@fendles/design/glyphs/icons'
import { ListSelectionEntry } from '@fendles/design/selection/listSelectionContext'
import { space } from '@fendles/design/tokens'
import { useQuery } from '@tanstack/react-query'
import { StyleSheet, View } from 'react-native'
import { useClient } from '../library/useClient'
import { openNote } from '../notes/openNote'
import { ResultRow } from './ResultRow'
import { newestNotesQuery } from './searchQueries'

/** What is most often looked for, before anybody has typed. */
export function NewestNotes() {
  const { data: notes } = useQuery(newestNotesQuery(useClient()))
  if (!notes) return null
  if (notes.length === 0)
    return (
      <EmptyState
        glyph={SearchIcon}
        headline="Nothing to find yet"
        line="Notes, tasks, places and people, and what was said in recordings."
      />
    )
  return (
    <View testID="newest-notes">
      <AppText type="headline" role="heading" aria-level={2} style={styles.head}>
        Newest notes
      </AppText>
      {/* Only results can be picked together. */}
      <ListSelectionEntry value={null}>
        {notes.map((note) => (
          <ResultRow key={note.id} note={note} onPress={() => openNote(note.id)} />
        ))}
      </ListSelectionEntry>
    </View>
  )
}

const styles = StyleSheet.create({ head: { paddingTop: space.s5, paddingBottom: space.s1 } })
