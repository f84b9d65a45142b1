import type { Transaction } from '@codemirror/state'

/**
 * Whether the person changed the text directly, for example by typing. False for text in table cells, other people's
 * changes, undo, format commands and ticks, which would otherwise get the formatting chosen for the next word.
 */
export function isDirectEdit(transaction: Transaction): boolean {
  const isBy = (event: string) => transaction.isUserEvent(event)
  return ['input', 'delete', 'move'].some(isBy) && !['input.format', 'input.tick'].some(isBy)
}

/**
 * Whether the text around a change may be adapted to it. Not while a keyboard composes a word, because that text must not
 * change then. `composing.ts` adds what the word needs.
 */
export function mayAdaptText(transaction: Transaction): boolean {
  const isBy = (event: string) => transaction.isUserEvent(event)
  const isByPerson = ['input', 'delete', 'move'].some(isBy)
  return transaction.docChanged && isByPerson && !isBy('input.type.compose')
}

/**
 * The range from the first to the last changed character. It ends at `to` in the old text and at `end` in the new
 * text.
 */
export function wholeChange({ changes }: Transaction) {
  const ranges: { from: number; to: number; end: number }[] = []
  changes.iterChangedRanges((from, to, _, end) => ranges.push({ from, to, end }))
  const { from = 0 } = ranges[0] ?? {}
  const { to = 0, end = 0 } = ranges.at(-1) ?? {}
  return { from, to, end, isSingle: ranges.length === 1 }
}
