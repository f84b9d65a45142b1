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
  const isOneLine = !/[\r\n]/.test(result)
  const isClear = keptBoth === 0 && keptOther === 0 && isOneLine
  if (!isClear) return null
  return changeSamePart(line) ? null : result
}

/** Merging changes of the same part would combine unrelated words, as in "Trip today tomorrow". */
function changeSamePart({ base, stored, wanted }: Record<'base' | 'stored' | 'wanted', string>) {
  if (stored === wanted) return false
  const others = diffToEdits(base, wanted)
  return diffToEdits(base, stored).some((edit) =>
    others.some(({ from, to }) => from <= edit.to && edit.from <= to),
  )
}
