import { openNote } from '@fendles/app/base/frame/navigation/openNote'
import { useRead } from '@fendles/app/base/library/useRead'
import { backlinksRead, backlinksTo } from '@fendles/client/reads/notes/backlinks'
import type { NoteId } from '@fendles/core/ids/recordId'
import { displayTitleOf } from '@fendles/core/note-titles/displayTitle'
import { EmptyState, Row, SheetShell } from '@fendles/design'
import { LinkIcon } from '@fendles/design/glyphs/icons'
import { CouldNotRead } from '@fendles/design/lists/CouldNotRead'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { afterSheetDismissed } from '@fendles/design/sheets/afterSheetDismissed'

type Props = { noteId: NoteId; visible: boolean; onClose(): void }

export function BacklinksSheet({ noteId, visible, onClose }: Props) {
  return (
    <AppSheet visible={visible} onClose={onClose} hideHandle>
      <SheetShell title="Notes that link here" onClose={onClose} testID="backlinks">
        <Backlinks noteId={noteId} onClose={onClose} />
      </SheetShell>
    </AppSheet>
  )
}

function Backlinks({ noteId, onClose }: Omit<Props, 'visible'>) {
  const {
    data: notes,
    isFetched,
    isError,
    refetch,
  } = useRead(backlinksRead(noteId), (found) => backlinksTo(noteId, found))
  const open = (id: string) => {
    onClose()
    afterSheetDismissed(() => openNote(id))
  }
  if (notes.length > 0) {
    return notes.map((note, index) => (
      <Row
        key={note.id}
        title={displayTitleOf(note)}
        chevron
        last={index === notes.length - 1}
        onPress={() => open(note.id)}
      />
    ))
  }
  if (isError) {
    return <CouldNotRead glyph={LinkIcon} object="those notes" onRetry={refetch} />
  }
  return isFetched ? (
    <EmptyState
      glyph={LinkIcon}
      headline="No links yet"
      line="Notes that link to this one are listed here."
    />
  ) : null
}
