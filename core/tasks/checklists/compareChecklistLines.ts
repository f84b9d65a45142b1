import { groupBy } from '../../values/groupBy'
import type { ChecklistRecord, RecordedLine } from './checklistRecord'

/**
 * Lines are given by their `char`, as in `ChecklistRecord`. `goneChars` are lines that were deleted
 * or are no longer in a checklist. `unknownChars` are lines that this document never contained.
 */
type ChecklistChanges = {
  newLines: string[]
  goneChars: string[]
  unknownChars: string[]
  /** Lines that were ticked or unticked. */
  ticked: string[]
  reworded: { char: string; from: string; to: string }[]
  /** Lines that were deleted and typed again in the same place. */
  replaced: { from: string; to: string }[]
  listsChanged: boolean
  /** Lists changed only in name: those without a heading are named after the note's title. */
  titleOnly: boolean
  same: boolean
}

export function compareChecklistLines(
  before: ChecklistRecord,
  after: ChecklistRecord,
  isKnown: (key: string) => boolean,
): ChecklistChanges {
  const linesBefore = new Map(before.lines.map((line) => [line.char, line]))
  const linesAfter = new Map(after.lines.map((line) => [line.char, line]))
  const added = after.lines.filter(({ char }) => !linesBefore.has(char))
  const missingLines = before.lines.filter(({ char }) => !linesAfter.has(char))
  const gone = missingLines.filter(({ char }) => isKnown(char))
  const goneChars = new Set(gone.map(({ char }) => char))

  const ticked: string[] = []
  const reworded: ChecklistChanges['reworded'] = []
  for (const { char, words, ticked: isTicked } of after.lines) {
    const earlier = linesBefore.get(char)
    if (!earlier) continue
    if (earlier.ticked !== isTicked) ticked.push(char)
    if (earlier.words !== words) reworded.push({ char, from: earlier.words, to: words })
  }

  const pairs = replacedLines({ record: before, lines: gone }, { record: after, lines: added })
  for (const { from, to } of pairs) if (from.ticked !== to.ticked) ticked.push(to.char)

  const sameShape = listsShape(before) === listsShape(after)
  const isTitleUsed = [...before.lists, ...after.lists].some(({ heading }) => heading === null)
  const titleChanged = isTitleUsed && before.title !== after.title
  const listsChanged = !sameShape || titleChanged
  const changes = [added, gone, ticked, reworded]
  return {
    newLines: added.map(({ char }) => char),
    goneChars: [...goneChars],
    unknownChars: missingLines.map(({ char }) => char).filter((char) => !goneChars.has(char)),
    ticked,
    reworded,
    replaced: pairs.map(({ from, to }) => ({ from: from.char, to: to.char })),
    listsChanged,
    titleOnly: sameShape && titleChanged,
    same: !listsChanged && changes.every((list) => list.length === 0),
  }
}

type LinesOfRecord = { record: ChecklistRecord; lines: RecordedLine[] }

/** Matches each new line with a deleted one that had the same words and the same neighbours. */
function replacedLines(gone: LinesOfRecord, added: LinesOfRecord) {
  if (gone.lines.length === 0 || added.lines.length === 0) return []
  const stable = stableKeys(gone.record, added.record)
  const surroundingsBefore = surroundingsOf(gone.record, stable)
  const surroundingsAfter = surroundingsOf(added.record, stable)
  const goneBySurroundings = groupBy([...gone.lines].reverse(), ({ char }) =>
    surroundingsBefore.get(char),
  )
  return added.lines.flatMap((to) => {
    const from = goneBySurroundings.get(surroundingsAfter.get(to.char))?.pop()
    return from ? [{ from, to }] : []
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

function listsShape({ lists }: ChecklistRecord): string {
  return JSON.stringify(
    lists.map(({ char, heading, name }) => [char, heading, heading === null ? null : name]),
  )
}
