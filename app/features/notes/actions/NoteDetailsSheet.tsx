import { useActiveTimezone } from '@fendles/app/base/dates/useActiveTimezone'
import { useRead } from '@fendles/app/base/library/useRead'
import { noteDateLine } from '@fendles/app/parts/notes/noteDateLine'
import { noteRowsRead } from '@fendles/client/reads/noteLists'
import type { NoteId } from '@fendles/core/ids/recordId'
import { Row, SheetShell } from '@fendles/design'
import { AppSheet } from '@fendles/design/sheets/AppSheet'

type Props = { noteId: NoteId; visible: boolean; onClose(): void }

export function NoteDetailsSheet({ noteId, visible, onClose }: Props) {
  return (
    <AppSheet visible={visible} onClose={onClose} hideHandle>
      <SheetShell title="Details" onClose={onClose} testID="note-details">
        <Details noteId={noteId} />
      </SheetShell>
    </AppSheet>
  )
}

function Details({ noteId }: { noteId: NoteId }) {
  const zone = useActiveTimezone()
  const [note] = useRead(noteRowsRead([noteId])).data
  if (!note) return null
  return (
    <>
      <Row title="Written" fact={noteDateLine(note.createdAt, zone) ?? ''} />
      <Row title="Last changed" fact={noteDateLine(note.editedAt, zone) ?? ''} last />
    </>
  )
}
