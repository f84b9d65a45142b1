import { libraryKinds } from '@fendles/core/things/libraryKinds'
import type { ThingKind } from '@fendles/core/things/thingKinds'
import { EmptyState } from '@fendles/design'
import { NotesKindIcon } from '@fendles/design/glyphs/icons'
import { NoteListPage } from './NoteListPage'
import { noteMeta } from './noteMeta'
import { notesTable } from './notesTable'
import { useNoteList } from './useNoteList'

/** The notes that are about a kind of thing. */
export function NotesOfKindScreen({ kind }: { kind: ThingKind }) {
  const notes = useNoteList({ thingKinds: [kind] }, notesTable)
  const { sort } = notes.list.view
  return (
    <NoteListPage
      title={libraryKinds[kind].words.many}
      back="/"
      notes={notes}
      metaOf={(note, around) => noteMeta(note, sort.by, around)}
      nothing={<EmptyState glyph={NotesKindIcon} headline="No notes here any more" />}
      testID="notes-of-kind"
    />
  )
}
