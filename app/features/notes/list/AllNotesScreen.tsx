import { openNewNote } from '@fendles/app/base/frame/navigation/openNewNote'
import { openArchive } from '@fendles/app/base/frame/navigation/openNoteList'
import { useRead } from '@fendles/app/base/library/useRead'
import { NoteListPage } from '@fendles/app/parts/notes/list/NoteListPage'
import { noteMeta } from '@fendles/app/parts/notes/list/noteMeta'
import { notesTable } from '@fendles/app/parts/notes/list/notesTable'
import { useNoteList } from '@fendles/app/parts/notes/list/useNoteList'
import { noteCountRead } from '@fendles/client/reads/notes/noteLists'
import { EmptyState, HeaderControl } from '@fendles/design'
import { ArchiveIcon, CapturePlusIcon, NotesKindIcon } from '@fendles/design/glyphs/icons'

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
      nothing={<NoNotes />}
      testID="all-notes"
    />
  )
}

function NoNotes() {
  const { data, isFetched } = useRead(noteCountRead('archived'))
  if (!isFetched) return null
  const isAllArchived = data.some(({ count }) => count > 0)
  return isAllArchived ? (
    <EmptyState
      glyph={ArchiveIcon}
      headline="Everything is archived"
      action={{ label: 'Open archive', onPress: openArchive }}
    />
  ) : (
    <EmptyState
      glyph={NotesKindIcon}
      headline="Nothing saved yet"
      line="What you write or save shows here."
    />
  )
}
