import { ACTION } from '@fendles/core/wording/action'
import { MessageLine } from '@fendles/design/messages/MessageLine'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { SheetShell } from '@fendles/design/sheets/SheetShell'
import type { FilingReceipt } from './filingReceipts'

type Props = {
  visible: boolean
  receipts: readonly FilingReceipt[]
  onOpen(receipt: FilingReceipt): void
  onUndo(receipt: FilingReceipt): void
  onClose(): void
}

/** Each fendle that got notes, to look at them or to take them off again. */
export function FilingReceiptsSheet({ visible, receipts, onOpen, onUndo, onClose }: Props) {
  return (
    <AppSheet visible={visible} onClose={onClose} hideHandle>
      <SheetShell
        title="Filed while you were away"
        onClose={onClose}
        testID="filing-receipts-sheet"
      >
        {receipts.map((receipt) => (
          <MessageLine
            key={receipt.id}
            kind="receipt"
            text={receipt.title}
            maxLines={2}
            action={{ label: ACTION.undo, onPress: () => onUndo(receipt) }}
            onOpen={() => onOpen(receipt)}
            separator={receipt !== receipts.at(-1)}
          />
        ))}
      </SheetShell>
    </AppSheet>
  )
}
