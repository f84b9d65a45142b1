import type { FendleId } from '@fendles/core/ids/recordId'
import { libraryKinds } from '@fendles/core/things/libraryKinds'
import type { ThingKind } from '@fendles/core/things/thingKinds'
import { EmptyState } from '@fendles/design'
import { NotesKindIcon } from '@fendles/design/glyphs/icons'
import { NoteListPage } from '../../../parts/notes/list/NoteListPage'
import { noteMeta } from '../../../parts/notes/list/noteMeta'
import { notesTable } from '../../../parts/notes/list/notesTable'
import { useNoteList } from '../../../parts/notes/list/useNoteList'

type Props = {
  kind: ThingKind
  /** Narrows the list, until the person widens it. */
  fendleId: FendleId | null
}

/** The notes that are about a kind of thing. */
export function NotesOfKindScreen({ kind, fendleId }: Props) {
  const narrowedTo = fendleId && { fendle: [fendleId] }
  const filters = { thingKinds: [kind] }
  const notes = useNoteList({ kind: 'smart', filters }, notesTable, narrowedTo)
  const { sort } = notes.list.view
  return (
    <NoteListPage
      title={libraryKinds[kind].wording.many}
      back="/"
      notes={notes}
      metaOf={(note, around) => noteMeta(note, sort.by, around)}
      nothing={<EmptyState glyph={NotesKindIcon} headline="No notes here any more" />}
      testID="notes-of-kind"
    />
  )
}
