import { groupBy } from '../../values/groupBy'
import type { ChecklistRecord } from './checklistRecord'

/**
 * Finds lines that were deleted and typed again in the same place: each new line is matched with a deleted one that had
 * the same words and the same neighbours. Lines are given by their `char`. `isKnown` says whether a line was ever in
 * this document; others weren't deleted from it.
 */
export function replacedLines(
  before: ChecklistRecord,
  after: ChecklistRecord,
  isKnown: (char: string) => boolean,
): { from: string; to: string }[] {
  const stable = stableKeys(before, after)
  const gone = before.lines.filter(({ char }) => !stable.has(char) && isKnown(char))
  const added = after.lines.filter(({ char }) => !stable.has(char))
  if (gone.length === 0 || added.length === 0) return []
  const surroundingsBefore = surroundingsOf(before, stable)
  const surroundingsAfter = surroundingsOf(after, stable)
  const goneBySurroundings = groupBy(gone.reverse(), ({ char }) => surroundingsBefore.get(char))
  return added.flatMap((line) => {
    const from = goneBySurroundings.get(surroundingsAfter.get(line.char))?.pop()
    return from ? [{ from: from.char, to: line.char }] : []
  })
}

function stableKeys(before: ChecklistRecord, after: ChecklistRecord): Set<string> {
  const keys = new Set(before.lines.map(({ char }) => char))
  return new Set(after.lines.map(({ char }) => char).filter((char) => keys.has(char)))
}

/**
 * Describes each line by its words, its heading and the nearest lines that are in both versions. A line that was
 * deleted and typed again in the same place keeps its description.
 */
function surroundingsOf(
  { lines, lists }: ChecklistRecord,
  stable: Set<string>,
): Map<string, string> {
  const neighboursAfter = new Map<string, string>()
  let next = ''
  for (const { char } of [...lines].reverse()) {
    neighboursAfter.set(char, next)
    if (stable.has(char)) next = char
  }
  const surroundings = new Map<string, string>()
  let previous = ''
  for (const { char, words, list } of lines) {
    const heading = lists.find((entry) => entry.char === list)?.heading ?? null
    surroundings.set(char, JSON.stringify([previous, neighboursAfter.get(char), words, heading]))
    if (stable.has(char)) previous = char
  }
  return surroundings
}
