import { ACTION } from '@fendles/core/wording/action'
import { MessageLine } from './MessageLine'

/** Something the app did while the person was away. */
export type Receipt = {
  id: string
  title: string
  /** The default is 2, because a title may contain a very long name. Titles without names can have more lines. */
  maxLines?: number
}

type Props<R extends Receipt> = {
  receipts: readonly R[]
  onUndo(receipt: R): void
  onShowChanges(): void
  onOpen(receipt: R): void
  onDismiss(receipts: readonly R[]): void
}

/** A single message for all receipts. One receipt can be undone directly, several open a list. */
export function ReceiptRow<R extends Receipt>({ receipts, onDismiss, ...props }: Props<R>) {
  const { onUndo, onShowChanges, onOpen } = props
  const shared = { kind: 'receipt', onDismiss: () => onDismiss(receipts) } as const
  const [receipt, ...others] = receipts
  if (!receipt) return null
  if (others.length > 0)
    return (
      <MessageLine
        {...shared}
        text={`${receipts.length} changes made while you were away`}
        action={{ label: 'What changed', chevron: true, onPress: onShowChanges }}
        onOpen={onShowChanges}
        testID="receipt-title-collapsed"
      />
    )
  return (
    <MessageLine
      {...shared}
      text={receipt.title}
      maxLines={receipt.maxLines ?? 2}
      action={{ label: ACTION.undo, onPress: () => onUndo(receipt) }}
      onOpen={() => onOpen(receipt)}
      testID="receipt-title"
    />
  )
}
