import { isBlank } from '@fendles/core/ids/textFolding'
import { diffToEdits } from '@fendles/core/text-merge/diffToEdits'
import type { TextRange } from '@fendles/core/text-merge/line-up/lineUpShape'
import { applyTextEdits } from '@fendles/core/text-merge/textEdits'
import { wholeLines } from '@fendles/core/values/wholeLines'
import type { AiPatchOp } from '@fendles/core/wire/aiTransform'
import { keepLinks } from './keepLinks'

/**
 * Turns words of a text into others by edits that each name what they replace. Edits cover whole
 * lines, so that a person can read them, and more where the same lines stand elsewhere too.
 */
export function patchOps(text: string, chosen: TextRange, wanted: string): AiPatchOp[] {
  // A model that gives nothing has failed: nobody asks it to delete what they wrote.
  if (isBlank(wanted)) return []
  const old = text.slice(chosen.from, chosen.to)
  const edits = diffToEdits(old, withEndsOf(old, wanted)).map(({ from, to, insert }) => ({
    from: chosen.from + from,
    to: chosen.from + to,
    insert,
  }))
  const ranges: TextRange[] = []
  for (const edit of edits) {
    let range = wholeLines(text, edit)
    for (let reach = 1; !isOnlyOne(text, range); reach *= 2) {
      range = wholeLines(text, { from: range.from - reach, to: range.to + reach })
    }
    for (let last = ranges.at(-1); last && range.from <= last.to; last = ranges.at(-1)) {
      range = { from: Math.min(last.from, range.from), to: Math.max(last.to, range.to) }
      ranges.pop()
    }
    ranges.push(range)
  }
  const ops = ranges.map(({ from, to }) => {
    const old_str = text.slice(from, to)
    const own = edits
      .filter((edit) => from <= edit.from && edit.to <= to)
      .map((edit) => ({ ...edit, from: edit.from - from, to: edit.to - from }))
    return { old_str, new_str: applyTextEdits(old_str, own) }
  })
  // Sometimes a lost link was the only change.
  return keepLinks(ops).filter(({ old_str, new_str }) => old_str !== new_str)
}

/** Models give words without the white space around them. */
function withEndsOf(old: string, wanted: string): string {
  const before = old.slice(0, old.length - old.trimStart().length)
  return before + wanted.trim() + old.slice(old.trimEnd().length)
}

/** An empty text is found everywhere. */
function isOnlyOne(text: string, { from, to }: TextRange): boolean {
  if (from === 0 && to === text.length) return true
  const replaced = text.slice(from, to)
  return replaced !== '' && text.indexOf(replaced) === text.lastIndexOf(replaced)
}
