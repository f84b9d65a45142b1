import { diffToEdits } from '@fendles/core/text-merge/diffToEdits'
import type { OperationContext } from './outcome'

/**
 * A title or name that was changed on two sides since `base`. Null when both changed the same
 * words or wrote a name of their own: keeping both, as a longer text does, would make no name.
 */
export function mergeLine(
  { merge }: Pick<OperationContext, 'merge'>,
  line: { base: string; stored: string; wanted: string },
): string | null {
  // Without a name there is nothing to bring together.
  if (line.stored === '' || line.wanted === '') return null
  const { result, keptBoth, keptOther } = merge(line)
  const isOneLine = !/[\r\n]/.test(result)
  const isClear = keptBoth === 0 && keptOther === 0 && isOneLine
  if (!isClear) return null
  return isAtOneOffset(line) ? null : result
}

/** Two additions side by side, as "Trip today tomorrow". */
function isAtOneOffset({ base, stored, wanted }: Record<'base' | 'stored' | 'wanted', string>) {
  if (stored === wanted) return false
  const others = diffToEdits(base, wanted)
  return diffToEdits(base, stored).some((edit) =>
    others.some(({ from, to }) => from <= edit.to && edit.from <= to),
  )
}
