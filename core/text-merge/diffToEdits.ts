import { bestOffset } from './diff/bestOffset'
import { commonPrefix, commonSuffix } from './diff/commonEnds'
import { compareInLayers } from './diff/layeredCompare'
import { workBudget } from './diff/workBudget'
import { snapToCodePoints, type TextEdit } from './textEdits'

export type DiffOptions = {
  /** How many steps the diff may take before it returns a coarser result. */
  budget?: number
  /** The caret's offset in the new text. Shows which letter is new when "aa" becomes "aaa". */
  caret?: number
  /** Whether changes that are close together become one edit. */
  join?: boolean
}

export function diffToEdits(
  oldText: string,
  newText: string,
  { budget, caret, join = true }: DiffOptions = {},
): TextEdit[] {
  if (oldText === newText) return []
  const work = workBudget(budget)
  const start = commonPrefix(oldText, newText)
  const shorter = Math.min(oldText.length, newText.length)
  const end = commonSuffix(oldText, newText, shorter - start)
  const removed = oldText.slice(start, oldText.length - end)
  const added = newText.slice(start, newText.length - end)

  if (removed === '') {
    const { length } = added
    const caretOffset = caret === undefined ? undefined : caret - length
    const from = bestOffset({ text: newText, start, length, caretOffset })
    const insert = newText.slice(from, from + length)
    return snapToCodePoints(oldText, [{ from, to: from, insert }])
  }
  if (added === '') {
    const { length } = removed
    const from = bestOffset({ text: oldText, start, length, caretOffset: caret })
    return snapToCodePoints(oldText, [{ from, to: from + length, insert: '' }])
  }
  const changed = { oldText: removed, newText: added, position: start }
  const edits = snapToCodePoints(oldText, compareInLayers(changed, { budget: work, join }))
  // Should the edits ever be wrong, replace everything between the equal ends instead.
  if (producesText(oldText, edits, newText)) return edits
  return [{ from: start, to: oldText.length - end, insert: added }]
}

function producesText(oldText: string, edits: readonly TextEdit[], newText: string): boolean {
  let oldAt = 0
  let newAt = 0
  for (const { from, to, insert } of edits) {
    const inserted = newAt + from - oldAt
    if (oldText.slice(oldAt, from) !== newText.slice(newAt, inserted)) return false
    newAt = inserted + insert.length
    if (insert !== newText.slice(inserted, newAt)) return false
    oldAt = to
  }
  return oldText.slice(oldAt) === newText.slice(newAt)
}

/** Shrinks each replacement to the characters that actually change. */
export function refineEdits(text: string, edits: readonly TextEdit[]): TextEdit[] {
  return edits.flatMap((edit) => {
    if (edit.from === edit.to || edit.insert === '') return [edit]
    const finer = diffToEdits(text.slice(edit.from, edit.to), edit.insert, { join: false })
    return finer.map(({ from, to, insert }) => ({
      from: from + edit.from,
      to: to + edit.from,
      insert,
    }))
  })
}
