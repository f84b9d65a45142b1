import { openNewNote } from '@fendles/app/base/frame/navigation/openNewNote'
import { NoteListPage } from '@fendles/app/parts/notes/list/NoteListPage'
import { noteMeta } from '@fendles/app/parts/notes/list/noteMeta'
import { notesTable } from '@fendles/app/parts/notes/list/notesTable'
import { useNoteList } from '@fendles/app/parts/notes/list/useNoteList'
import { EmptyState, HeaderControl } from '@fendles/design'
import { CapturePlusIcon, NotesKindIcon } from '@fendles/design/glyphs/icons'

export function AllNotesScreen() {
  const notes = useNoteList({ kind: 'all' }, notesTable)
  const { sort } = notes.list.view
  return (
    <NoteListPage
      title="All notes"
      back="/"
      controls={
        <HeaderControl
          glyph={CapturePlusIcon}
          label="New note"
          onPress={() => openNewNote()}
          testID="new-note"
        />
      }
      notes={notes}
      metaOf={(note, context) => noteMeta(note, sort.by, context)}
      nothing={
        <EmptyState
          glyph={NotesKindIcon}
          headline="Nothing saved yet"
          line="What you write or save shows here."
        />
      }
      testID="all-notes"
    />
  )
}
