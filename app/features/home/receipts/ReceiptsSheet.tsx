import { ACTION } from '@fendles/core/wording/action'
import { SheetShell } from '@fendles/design'
import { MessageLine } from '@fendles/design/messages/MessageLine'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import type { HomeReceipt } from './useReceipts'

type Props = {
  visible: boolean
  receipts: readonly HomeReceipt[]
  onOpen(receipt: HomeReceipt): void
  onUndo(receipt: HomeReceipt): void
  onClose(): void
}

export function ReceiptsSheet({ visible, receipts, onOpen, onUndo, onClose }: Props) {
  return (
    <AppSheet visible={visible} onClose={onClose} hideHandle>
      <SheetShell title="Done while you were away" onClose={onClose} testID="receipts-sheet">
        {receipts.map((receipt) => (
          <MessageLine
            key={receipt.id}
            kind="receipt"
            text={receipt.title}
            secondLine={'secondLine' in receipt ? receipt.secondLine : undefined}
            maxLines={'maxLines' in receipt ? receipt.maxLines : 2}
            action={{ label: ACTION.undo, onPress: () => onUndo(receipt) }}
            onOpen={() => onOpen(receipt)}
            separator={receipt !== receipts.at(-1)}
          />
        ))}
      </SheetShell>
    </AppSheet>
  )
}
