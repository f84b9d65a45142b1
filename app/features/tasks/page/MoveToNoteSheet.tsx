import { useNotesToLink } from '@fendles/app/parts/editor/tools/useNotesToLink'
import type { NoteToLink } from '@fendles/client/reads/notes/notesToLink'
import type { NoteId } from '@fendles/core/ids/recordId'
import { AppText, Row, SheetShell } from '@fendles/design'
import { SearchField } from '@fendles/design/controls/SearchField'
import { NotesKindIcon } from '@fendles/design/glyphs/icons'
import { grid } from '@fendles/design/grid'
import { CouldNotRead } from '@fendles/design/lists/CouldNotRead'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

type ChoiceProps = {
  /** The note that contains the task. */
  noteId: NoteId
  onClose(): void
  onPick(note: NoteToLink): void
}

export function MoveToNoteSheet({ visible, ...choice }: ChoiceProps & { visible: boolean }) {
  return (
    <AppSheet visible={visible} onClose={choice.onClose} hideHandle>
      <NoteChoice {...choice} />
    </AppSheet>
  )
}

function NoteChoice({ noteId, onClose, onPick }: ChoiceProps) {
  const { secondary } = useTheme().color
  const [query, setQuery] = useState('')
  const { data: found, isError, refetch } = useNotesToLink(query)
  const notes = found?.filter(({ id }) => id !== noteId)
  const search = (
    <View style={styles.search}>
      <SearchField
        value={query}
        onChangeText={setQuery}
        placeholder="Search notes"
        label="Search notes"
      />
    </View>
  )
  return (
    <SheetShell title="Move to a note" onClose={onClose} pinned={search} testID="move-to-note">
      {notes?.map((note, index) => (
        <Row
          key={note.id}
          title={note.title}
          fact={note.fendleName}
          onPress={() => onPick(note)}
          dense
          last={index === notes.length - 1}
        />
      ))}
      {!notes && isError && (
        <CouldNotRead glyph={NotesKindIcon} object="your notes" onRetry={refetch} />
      )}
      {notes?.length === 0 && (
        <AppText type="callout" color={secondary} style={styles.nothing}>
          No notes found
        </AppText>
      )}
    </SheetShell>
  )
}

const styles = StyleSheet.create({
  search: { marginBottom: space.s2, marginHorizontal: grid.margin },
  nothing: { marginHorizontal: grid.margin, marginVertical: space.s3 },
})
