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
  onOpen?(receipt: R): void
  onDismiss?(receipts: readonly R[]): void
}

/** A single message for all receipts. One receipt can be undone directly, several open a list. */
export function ReceiptRow<R extends Receipt>({ receipts, onDismiss, ...props }: Props<R>) {
  const { onUndo, onShowChanges, onOpen } = props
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
        action={{ label: line.actionLabel, chevron: true, onPress: onShowChanges }}
        onOpen={onShowChanges}
        testID="receipt-title-collapsed"
      />
    )
  const { receipt, actionLabel } = line
  return (
    <MessageLine
      {...shared}
      text={receipt.title}
      maxLines={receipt.maxLines ?? 2}
      action={{ label: actionLabel, onPress: () => onUndo(receipt) }}
      onOpen={onOpen && (() => onOpen(receipt))}
      testID="receipt-title"
    />
  )
}

type CollapsedReceipts<Receipt> =
  | { kind: 'none' }
  | { kind: 'single'; receipt: Receipt; actionLabel: string }
  | { kind: 'collapsed'; count: number; title: string; actionLabel: string }

function collapseReceipts<Receipt>(receipts: readonly Receipt[]): CollapsedReceipts<Receipt> {
  const [receipt] = receipts
  if (receipt === undefined) return { kind: 'none' }
  const { length: count } = receipts
  if (count === 1) return { kind: 'single', receipt, actionLabel: ACTION.undo }
  const title = `${count} changes made while you were away`
  return { kind: 'collapsed', count, title, actionLabel: 'What changed' }
}
