import type { Transaction } from '@codemirror/state'

/** Others' changes, what is undone, and commands that know what they write are left as they are. */
export function isByPerson(transaction: Transaction): boolean {
  const isBy = (event: string) => transaction.isUserEvent(event)
  return ['input', 'delete', 'move'].some(isBy) && !isBy('input.format')
}

/** From the first changed character to the last, which is at `to` in the old text and at `end` in the new one. */
export function wholeChange({ changes }: Transaction) {
  const ranges: { from: number; to: number; end: number }[] = []
  changes.iterChangedRanges((from, to, _, end) => ranges.push({ from, to, end }))
  const { from = 0 } = ranges[0] ?? {}
  const { to = 0, end = 0 } = ranges.at(-1) ?? {}
  return { from, to, end, isOne: ranges.length === 1 }
}
