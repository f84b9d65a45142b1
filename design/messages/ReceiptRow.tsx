import { collapseReceipts } from './collapseReceipts'
import { MessageLine } from './MessageLine'

/** Something that was done for the person while they were away. */
export type Receipt = {
  id: string
  title: string
  /** What undoing it will do. */
  undoNote?: string
  /** Without names, which may be very long, a title may take more than two. */
  maxLines?: number
}

type Props<R extends Receipt> = {
  receipts: readonly R[]
  onUndo(receipt: R): void
  onWhatChanged(): void
  onOpen?(receipt: R): void
  onDismiss?(receipts: readonly R[]): void
}

/** One line for all receipts: a single one can be undone, several are looked at first. */
export function ReceiptRow<R extends Receipt>({ receipts, onDismiss, ...props }: Props<R>) {
  const { onUndo, onWhatChanged, onOpen } = props
  const line = collapseReceipts(receipts)
  const shared = {
    kind: 'receipt',
    onDismiss: onDismiss && (() => onDismiss(receipts)),
  } as const
  if (line.kind === 'none') return null
  if (line.kind === 'collapsed')
    return (
      <MessageLine
        {...shared}
        text={line.title}
        action={{ label: line.actionLabel, chevron: true, onPress: onWhatChanged }}
        onOpen={onWhatChanged}
        testID="receipt-title-collapsed"
      />
    )
  const { receipt, actionLabel } = line
  return (
    <MessageLine
      {...shared}
      text={receipt.title}
      maxLines={receipt.maxLines ?? 2}
      secondLine={receipt.undoNote}
      action={{ label: actionLabel, onPress: () => onUndo(receipt) }}
      onOpen={onOpen && (() => onOpen(receipt))}
      testID="receipt-title"
    />
  )
}
