import { noteTitlesRead, titlesById } from '@fendles/client/reads/notes/noteTitles'
import { idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { listField } from '@fendles/core/librarian/payloadFields'
import { Row, SheetShell } from '@fendles/design'
import { LongRows } from '@fendles/design/lists/LongRows'
import { useLastValueWhileClosing } from '@fendles/design/pickers/useLastValueWhileClosing'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { openNote } from '../../base/frame/navigation/openNote'
import { useRead } from '../../base/library/useRead'
import type { CatchUpCard } from './catchUpCards'

type Props = {
  /** Null closes the sheet. */
  card: CatchUpCard | null
  onClose(): void
}

/** All notes that a suggestion affects. The card itself only names a few. */
export function NotesOfCardSheet({ card, onClose }: Props) {
  const shown = useLastValueWhileClosing(card !== null, card)
  return (
    <AppSheet visible={card !== null} onClose={onClose} hideHandle>
      <SheetShell title={shown?.act.facts.name ?? ''} onClose={onClose} testID="notes-of-card">
        {shown && (
          <Notes
            noteIds={listField(shown.act.payload, 'itemIds').map((id) => idFrom(id))}
            onLeave={onClose}
          />
        )}
      </SheetShell>
    </AppSheet>
  )
}

function Notes({ noteIds, onLeave }: { noteIds: readonly NoteId[]; onLeave(): void }) {
  const { data: titles } = useRead(noteTitlesRead(noteIds), titlesById)
  const open = (id: NoteId) => {
    onLeave()
    openNote(id)
  }
  return (
    <LongRows
      rows={[...titles]}
      renderRow={([id, title]) => <Row key={id} title={title} chevron onPress={() => open(id)} />}
    />
  )
}
