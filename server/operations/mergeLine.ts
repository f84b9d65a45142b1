import { diffToEdits } from '@fendles/core/text-merge/diffToEdits'
import type { OperationContext } from './outcome'

/**
 * Merges two changes of a title or name. Returns null if they can't be combined, for example
 * because both changed the same words.
 */
export function mergeLine(
  { merge }: Pick<OperationContext, 'merge'>,
  line: { base: string; stored: string; wanted: string },
): string | null {
  if (line.stored === '' || line.wanted === '') return null
  const { result, keptBoth, keptOther } = merge(line)
  // `keptBoth` and `keptOther` count conflicts.
  const isOneLine = !/[\r\n]/.test(result)
  const isClear = keptBoth === 0 && keptOther === 0 && isOneLine
  if (!isClear) return null
  return line.stored === line.wanted || !changesTouch(line) ? result : null
}

/**
 * Whether two changes of `base` are in the same place, so that they can't be combined. Merging "Trip today" and "Trip
 * tomorrow" would give "Trip today tomorrow".
 */
export function changesTouch({
  base,
  stored,
  wanted,
}: Record<'base' | 'stored' | 'wanted', string>) {
  const others = diffToEdits(base, wanted)
  return diffToEdits(base, stored).some((edit) =>
    others.some(({ from, to }) => from <= edit.to && edit.from <= to),
  )
}
