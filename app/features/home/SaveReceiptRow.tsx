import { ACTION } from '@fendles/core/wording/action'
import { Card } from '@fendles/design/cards/Card'
import { MessageLine } from '@fendles/design/messages/MessageLine'
import { openNote } from '../../base/frame/navigation/openNote'
import type { SaveReceipt } from '../../parts/notes/receipt/saveReceipt'

type Props = { receipt: SaveReceipt; onUndo(): unknown }

/** What was saved last, and where it went. */
export function SaveReceiptRow({ receipt: { noteIds, wording }, onUndo }: Props) {
  const [noteId, ...others] = noteIds
  return (
    <Card padding={0}>
      <MessageLine
        kind="receipt"
        text={wording}
        action={{ label: ACTION.undo, onPress: onUndo }}
        onOpen={noteId && others.length === 0 ? () => openNote(noteId) : undefined}
        announce
        testID="save-receipt"
      />
    </Card>
  )
}
