import type { NoteId } from '@fendles/core/ids/recordId'
import { Card } from '@fendles/design/cards/Card'
import { MessageLine } from '@fendles/design/messages/MessageLine'
import { openNote } from '../../base/frame/navigation/openNote'
import type { SaveReceipt } from '../../parts/notes/receipt/saveReceipt'

type Props = { receipt: SaveReceipt; onMove(noteId: NoteId): void }

export function SaveReceiptRow({ receipt: { noteIds, wording }, onMove }: Props) {
  const [first, ...others] = noteIds
  const noteId = others.length === 0 ? first : undefined
  return (
    <Card padding={0}>
      <MessageLine
        kind="receipt"
        text={wording}
        action={noteId && { label: 'Move', onPress: () => onMove(noteId) }}
        onOpen={noteId && (() => openNote(noteId))}
        announce
        testID="save-receipt"
      />
    </Card>
  )
}
