import { boxCharOf } from '../checklistBoxes'
import type { ChecklistRecord } from '../checklistRecord'
import { checklistLinesFrom } from '../checklistRecord'
import { parseChecklists } from '../checklists'
import { compareChecklistLines } from '../compareChecklistLines'
import { checklistListTaskId } from '../derivedTaskId'
import { type CharId, charKey, type LineChars } from '../lineChars'
import { linesOf } from '../textLines'
import { handOverFrom, holdOf } from './handedValues'
import {
  type HandOverRow,
  isLive,
  type KeyChange,
  type LineEntry,
  type LineMatch,
  type ListDecision,
  type ListEntry,
  type Removal,
} from './handOverRow'

export type HandOverInput = {
  content: string
  title: string | null
  /** The document characters of the new text. */
  chars: LineChars
  /** Whether the document holds or held a character. */
  isKnown: (key: string) => boolean
  /** The checklists of the version that the rows stood for. */
  stored: ChecklistRecord
  rows: readonly HandOverRow[]
  /** What derived task ids are made from, the same on every device. */
  scope: string
  /** Looks only at these lines when matching by words. */
  onlyLines?: ReadonlySet<string>
  /** Rows that leave the note by another way. */
  leaving?: ReadonlySet<string>
  /** Rows that stay even when their lines are gone. */
  settled?: ReadonlySet<string>
}

/** The decisions made so far, and what every pass asks of the new text and the rows. */
export type HandOverState = ReturnType<typeof startHandOver>

export function startHandOver(input: HandOverInput) {
  const { content, title, chars, isKnown, stored, rows } = input
  const lists = listEntries(input)
  const lines = lists.flatMap((list) => list.lines)
  const linesByKey = new Map(lines.map((entry) => [entry.key, entry]))
  const isPresent = (key: string | null) => key !== null && linesByKey.has(key)

  const current = checklistLinesFrom(content, title, chars)
  const { replaced } = compareChecklistLines(stored, current, isKnown)
  const replacements = new Map(replaced.map(({ from, to }) => [from, to]))

  const claimed = new Set<HandOverRow>()
  const lineMatches = new Map<LineEntry, LineMatch>()
  const removals: Removal[] = []
  const keyChanges: KeyChange[] = []
  const lineStarts = new Map<string, number>()
  for (const { start } of linesOf(content)) {
    const char = chars.idAt(start)
    if (char) lineStarts.set(charKey(char), start)
  }

  return {
    input,
    lists,
    lines,
    rowsById: new Map(rows.map((row) => [row.id, row])),
    storedLineKeys: new Set(stored.lines.map(({ char }) => char)),
    claimed,
    lineMatches,
    leftToPerson: new Set<LineEntry>(),
    listTasks: new Map<ListEntry, ListDecision>(),
    removals,
    keyChanges,
    /** Chosen for a list that kept another row, and not folded into that one. */
    extra: new Set<HandOverRow>(),
    setAside: new Set<HandOverRow>(),

    unclaimed: (test: (row: HandOverRow) => boolean) =>
      rows.filter((row) => !claimed.has(row) && test(row)),
    liveSubtasksOf: ({ id }: HandOverRow) =>
      rows.filter((row) => row.parentId === id && isLive(row) && !row.folded),
    removalOf: ({ id }: HandOverRow) => removals.find((removal) => removal.id === id),
    lineStartOf: (key: string) => lineStarts.get(key),
    currentKey,
    isLineGone: ({ lineChar }: HandOverRow) =>
      lineChar !== null && !isPresent(lineChar) && !lineStarts.has(lineChar) && isKnown(lineChar),

    /** Where the row stands in the text, for choosing the first of several. */
    placeOf(row: HandOverRow): number {
      const key = currentKey(row)
      const ownLine = key === null ? undefined : linesByKey.get(key)?.line.lineStart
      const startedLine = row.lineChar === null ? undefined : lineStarts.get(row.lineChar)
      return ownLine ?? startedLine ?? row.anchor?.anchorStart ?? Number.MAX_SAFE_INTEGER
    },

    headingLineStands(row: HandOverRow): boolean {
      if (row.lineChar !== null && lineStarts.has(row.lineChar)) return true
      const heading = row.anchor?.anchorText
      if (heading === undefined) return false
      return [...lineMatches].some(
        ([{ line }, match]) =>
          match.row.parentId === row.id && wordsAbove(content, line.lineStart) === heading,
      )
    },

    /** Folds the second row into the first, unless the two say different things. */
    foldInto(kept: HandOverRow, seconds: readonly HandOverRow[], listName: string) {
      const hold = holdOf(kept, listName)
      for (const second of seconds) {
        const handOver = handOverFrom(hold, second, listName)
        if (!handOver) continue
        Object.assign(hold, handOver)
        removals.push({
          why: 'second_row',
          id: second.id,
          into: kept.id,
          isTask: second.parentId === null,
          ...(Object.keys(handOver).length > 0 && { handOver }),
        })
      }
    },
  }

  function currentKey({ lineChar }: HandOverRow): string | null {
    return lineChar === null ? null : (replacements.get(lineChar) ?? lineChar)
  }
}

function listEntries({ content, title, chars, scope }: HandOverInput): ListEntry[] {
  return parseChecklists(content, title).map(({ heading, name, lines }) => {
    const entries = lines.map((line) => ({ line, char: boxCharOf(content, line, chars) }))
    const firstChar = entries.find(({ char }) => char !== null)?.char ?? null
    const listChar = heading ? chars.idAt(heading.lineStart) : firstChar
    return {
      heading,
      name,
      lines: entries.map(({ line, char }) => ({ line, key: keyOf(char) })),
      listKey: keyOf(listChar),
      expectedTaskId: listChar && checklistListTaskId(scope, listChar),
    }
  })
}

function keyOf(char: CharId | null): string | null {
  return char && charKey(char)
}

function wordsAbove(content: string, lineStart: number): string {
  return content.slice(0, lineStart).trimEnd().split('\n').at(-1)?.trim() ?? ''
}
