import { ACTION } from '@fendles/core/wording/action'

type CollapsedReceipts<Receipt> =
  | { kind: 'none' }
  | { kind: 'single'; receipt: Receipt; actionLabel: string }
  | { kind: 'collapsed'; count: number; title: string; actionLabel: string }

export function collapseReceipts<Receipt>(
  receipts: readonly Receipt[],
): CollapsedReceipts<Receipt> {
  const [receipt] = receipts
  if (receipt === undefined) return { kind: 'none' }
  const { length: count } = receipts
  if (count === 1) return { kind: 'single', receipt, actionLabel: ACTION.undo }
  const title = `${count} changes made while you were away`
  return { kind: 'collapsed', count, title, actionLabel: 'What changed' }
}
