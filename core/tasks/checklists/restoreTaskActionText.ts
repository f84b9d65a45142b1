import { anchoredBox } from './anchoredBox'
import { changedBoxFor, changedOffsets } from './changedBoxes'
import { type ChecklistBoxes, type TaskLineLink, taskLineBoxByChar } from './tickChecklistLines'

type RestoredText = { ok: true; text: string } | { ok: false }

const FAILED: RestoredText = { ok: false }

/**
 * Undoes a task action in the current text, which may have been edited since: checkboxes that
 * changed from `before` to `after` get their old marks back.
 */
export function restoreTaskActionText(
  before: string,
  after: string,
  current: string,
  lines: readonly TaskLineLink[],
  boxes?: ChecklistBoxes | null,
): RestoredText {
  const remaining = changedOffsets(before, after)
  if (!remaining) return FAILED
  const marks = new Map<number, string>()
  const restore = (boxAt: number, changedAt: number) => {
    if (marks.has(boxAt)) return false
    marks.set(boxAt, before.charAt(changedAt))
    remaining.delete(changedAt)
    return true
  }

  const unsettled = new Set(lines)
  const byChar = lines.flatMap((line) => {
    const boxAt = taskLineBoxByChar(current, line, boxes)
    return boxAt === null ? [] : [{ line, boxAt }]
  })
  // Boxes that haven't moved are handled first, so that identical lines aren't mistaken for them.
  for (const mayHaveMoved of [false, true]) {
    for (const { line, boxAt } of byChar) {
      const changedAt = unsettled.has(line) ? changedBoxFor(after, current, boxAt, remaining) : null
      if (changedAt === null || (changedAt !== boxAt && !mayHaveMoved)) continue
      if (!restore(boxAt, changedAt)) return FAILED
      unsettled.delete(line)
    }
  }

  for (const line of unsettled) {
    const changedAt = anchoredBox(after, line)?.boxAt
    if (changedAt === undefined || !remaining.has(changedAt)) continue
    if (current !== after && !occursOnce(current, line.anchorText)) return FAILED
    const boxAt = anchoredBox(current, line)?.boxAt
    if (boxAt === undefined || current.charAt(boxAt) !== after.charAt(changedAt)) return FAILED
    if (!restore(boxAt, changedAt)) return FAILED
  }
  return remaining.size > 0 ? FAILED : { ok: true, text: withMarks(current, marks) }
}

function occursOnce(text: string, words: string): boolean {
  const first = text.indexOf(words)
  return first !== -1 && text.indexOf(words, first + words.length) === -1
}

function withMarks(text: string, marks: ReadonlyMap<number, string>): string {
  const characters = text.split('')
  for (const [offset, mark] of marks) characters[offset] = mark
  return characters.join('')
}
