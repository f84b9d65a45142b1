import { isHeading } from '@fendles/app/parts/lists/arrangeRows'
import { NoteListPage } from '@fendles/app/parts/notes/list/NoteListPage'
import { noteMeta } from '@fendles/app/parts/notes/list/noteMeta'
import { unfiledTable } from '@fendles/app/parts/notes/list/notesTable'
import { useNoteList } from '@fendles/app/parts/notes/list/useNoteList'
import { EmptyState } from '@fendles/design'
import { NotesKindIcon } from '@fendles/design/glyphs/icons'
import { FileNotesButton } from './FileNotesButton'
import { useFilingRun } from './useFilingRun'

export function UnfiledScreen() {
  const notes = useNoteList({ kind: 'unfiled' }, unfiledTable)
  const { run, file, dismiss } = useFilingRun()
  const { items, view } = notes.list
  const noteIds = items.flatMap((item) => (isHeading(item) ? [] : item.id))
  const inboxCount = run.phase === 'done' ? run.toInbox : 0
  return (
    <NoteListPage
      title="Unfiled"
      back="/"
      notes={notes}
      metaOf={(note, context) =>
        run.leftBehind.get(note.id) ?? noteMeta(note, view.sort.by, context)
      }
      head={
        <FileNotesButton
          run={run}
          hasNotes={noteIds.length > 0}
          onFile={() => file(noteIds)}
          onDismiss={dismiss}
        />
      }
      nothing={
        inboxCount > 0 ? (
          <EmptyState
            glyph={NotesKindIcon}
            headline={`${inboxCount === 1 ? '1 note' : `${inboxCount} notes`} went to Inbox`}
            line="They are off this pile, but nothing else fit them. Inbox is on your Fendles screen."
          />
        ) : (
          <EmptyState
            glyph={NotesKindIcon}
            headline="Everything is filed"
            line="Notes that are on no fendle show here."
          />
        )
      }
      testID="unfiled-notes"
    />
  )
}
