import { EmptyState } from '@fendles/design'
import { ArchiveIcon } from '@fendles/design/glyphs/icons'
import { NoteListPage } from './NoteListPage'
import { archivedMeta } from './noteMeta'
import { archiveTable } from './notesTable'
import { useNoteList } from './useNoteList'

/** The notes that the person has put away. */
export function ArchiveScreen() {
  return (
    <NoteListPage
      title="Archive"
      back="/settings"
      notes={useNoteList('archived', archiveTable)}
      metaOf={archivedMeta}
      areArchived
      nothing={
        <EmptyState
          glyph={ArchiveIcon}
          headline="Nothing archived"
          line="Notes you put away wait here."
        />
      }
      testID="archive"
    />
  )
}
