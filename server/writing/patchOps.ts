import { isBlank } from '@fendles/core/ids/textFolding'
import { diffToEdits } from '@fendles/core/text-merge/diffToEdits'
import type { TextRange } from '@fendles/core/text-merge/line-up/lineUpShape'
import { applyTextEdits } from '@fendles/core/text-merge/textEdits'
import { wholeLines } from '@fendles/core/values/wholeLines'
import type { AiPatchOp } from '@fendles/core/wire/aiTransform'
import { restoreLinks } from './restoreLinks'

/**
 * Replacements that turn the chosen part of the text into `wanted`. Each replaces whole lines, so that people can
 * review it. The device searches the note for the old text, so neighbouring lines are included until that text occurs
 * only once.
 */
export function patchOps(text: string, chosen: TextRange, wanted: string): AiPatchOp[] {
  // `wanted` is only blank if the chosen text is blank too, so there is nothing to change.
  if (isBlank(wanted)) return []
  const old = text.slice(chosen.from, chosen.to)
  const edits = diffToEdits(old, restoreWhitespace(old, wanted)).map(({ from, to, insert }) => ({
    from: chosen.from + from,
    to: chosen.from + to,
    insert,
  }))
  const ranges: TextRange[] = []
  for (const edit of edits) {
    let range = wholeLines(text, edit)
    for (let reach = 1; !isUnique(text, range); reach *= 2) {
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
    const innerEdits = edits
      .filter((edit) => from <= edit.from && edit.to <= to)
      .map((edit) => ({ ...edit, from: edit.from - from, to: edit.to - from }))
    return { old_str, new_str: applyTextEdits(old_str, innerEdits) }
  })
  // If the model only dropped a link, nothing is left to change once the link is restored.
  return restoreLinks(ops).filter(({ old_str, new_str }) => old_str !== new_str)
}

/** Models leave out white space at the beginning and end. */
function restoreWhitespace(old: string, wanted: string): string {
  const before = old.slice(0, old.length - old.trimStart().length)
  return before + wanted.trim() + old.slice(old.trimEnd().length)
}

/** An empty range isn't unique, because it would match anywhere. */
function isUnique(text: string, { from, to }: TextRange): boolean {
  if (from === 0 && to === text.length) return true
  const replaced = text.slice(from, to)
  return replaced !== '' && text.indexOf(replaced) === text.lastIndexOf(replaced)
}
