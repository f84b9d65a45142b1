import { NoteListPage } from '@fendles/app/parts/notes/list/NoteListPage'
import { archivedMeta } from '@fendles/app/parts/notes/list/noteMeta'
import { archiveTable } from '@fendles/app/parts/notes/list/notesTable'
import { useNoteList } from '@fendles/app/parts/notes/list/useNoteList'
import { EmptyState } from '@fendles/design'
import { ArchiveIcon } from '@fendles/design/glyphs/icons'

export function ArchiveScreen() {
  return (
    <NoteListPage
      title="Archive"
      back="/settings"
      notes={useNoteList({ kind: 'archived' }, archiveTable)}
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
