import type { ThingId } from '../../../ids/recordId'
import { groupBy } from '../../../values/groupBy'
import { isChecklistLine } from '../boxLine'
import { readHeading } from '../checklistHeading'
import { type ChecklistRecord, checklistLinesFrom } from '../checklistRecord'
import { parseChecklists } from '../checklists'
import { codeLinesOf } from '../codeLines'
import { compareChecklistLines } from '../compareChecklistLines'
import { checklistListTaskId } from '../derivedTaskId'
import { type KeyedChecklist, type KeyedLine, keyedChecklist } from '../keyedChecklist'
import { charKeyAt, type LineChars, parseCharKey } from '../lineChars'
import { type Hold, isListTask, isLive } from '../linkedTask'
import { linesOf, type TextLine } from '../textLines'
import { foldedInto, type HandOverRow } from './handOverRow'

export type HandOverInput = {
  content: string
  title: string | null
  /** The document characters of the new text. */
  chars: LineChars
  /** Whether the document holds or held a character. */
  isKnown: (key: string) => boolean
  /** The checklists of the version that the rows stood for. */
  stored: ChecklistRecord
  /** What derived task ids are made from, the same on every device. */
  scope: string
  rows: readonly HandOverRow[]
  /** Looks only at these lines when matching by words. */
  onlyLines?: ReadonlySet<string>
  /** Rows that leave the note by another way. */
  leaving?: ReadonlySet<string>
  /** Rows that stay even when their lines are gone. */
  settled?: ReadonlySet<string>
}

export type ListEntry = KeyedChecklist & {
  /** The id that every device gives the task of this list. */
  expectedTaskId: string | null
}

/** "key": the line still starts with the character that the row knows. */
export type LineMatch = { row: HandOverRow; how: 'key' | 'words' | 'revive' }

/** "held": the person deleted the list's task, and it gets no other one. */
export type ListDecision = { kind: 'kept'; row: HandOverRow; revive: boolean } | { kind: 'held' }

/**
 * "second_row": it goes into another task for the same place, and what is still under it goes
 * under that one.
 */
export type Removal =
  | { why: 'second_row'; id: ThingId; into: ThingId; isTask: boolean; handOver?: Partial<Hold> }
  | { why: 'line_gone'; id: ThingId; isTask: boolean }

/** The row's line now starts with another character. */
export type KeyChange = { id: ThingId; lineChar: string }

/** The decisions made so far, and what every pass asks of the new text and the rows. */
export type HandOverState = ReturnType<typeof startHandOver>

export function startHandOver(input: HandOverInput) {
  const { stored, rows } = input
  const text = readNewText(input)
  const subtasks = groupBy(rows, ({ parentId }) => parentId)
  const lineRows = rows.filter((row) => !isListTask(row))
  const rowsByKey = groupBy(lineRows, text.currentKey)
  const rowsByWords = groupBy(lineRows, ({ anchor }) => anchor?.anchorText ?? null)

  /** The rows that no decision uses yet. */
  const free = new Set(rows)
  const removals = new Map<string, Removal>()
  const keyChanges: KeyChange[] = []

  return {
    input,
    ...text,
    rowsById: new Map(rows.map((row) => [row.id, row])),
    storedLineKeys: new Set(stored.lines.map(({ char }) => char)),
    free,
    lineMatches: new Map<KeyedLine, LineMatch>(),
    leftToPerson: new Set<KeyedLine>(),
    /** Their boxes now stand before the words of other lines. */
    displaced: new Set<HandOverRow>(),
    listTasks: new Map<ListEntry, ListDecision>(),
    removals,
    keyChanges,
    /** Chosen for a list that kept another row, and not folded into that one. */
    extra: new Set<HandOverRow>(),
    /** They stay with their lines, though the lists of those have other tasks. */
    standing: new Set<HandOverRow>(),

    freeOfKey: (key: string) => (rowsByKey.get(key) ?? []).filter((row) => free.has(row)),
    freeOfWords: (words: string) => (rowsByWords.get(words) ?? []).filter((row) => free.has(row)),
    liveSubtasksOf: ({ id }: HandOverRow) =>
      (subtasks.get(id) ?? []).filter((row) => isLive(row) && !row.folded),

    changeKey({ id, lineChar }: HandOverRow, key: string | null) {
      if (key !== null && key !== lineChar) keyChanges.push({ id, lineChar: key })
    },

    /** Folds the second rows into the kept one, except those that say something else. */
    fold(seconds: readonly HandOverRow[], kept: HandOverRow, listName: string) {
      for (const [second, handOver] of foldedInto(kept, seconds, listName)) {
        removals.set(second.id, {
          why: 'second_row',
          id: second.id,
          into: kept.id,
          isTask: isListTask(second),
          ...(Object.keys(handOver).length > 0 && { handOver }),
        })
      }
    },
  }
}

/** The checklists of the new text, and where the rows of the stored version stand in it. */
function readNewText({ content, title, chars, isKnown, stored, scope }: HandOverInput) {
  const lists = parseChecklists(content, title).map((checklist): ListEntry => {
    const keyed = keyedChecklist(checklist, content, chars)
    const listChar = parseCharKey(keyed.listKey)
    return { ...keyed, expectedTaskId: listChar && checklistListTaskId(scope, listChar) }
  })
  const lines = lists.flatMap((list) => list.lines)
  const linesByKey = new Map(lines.map((entry) => [entry.key, entry]))
  const startedLines = new Map<string | null, TextLine>()
  const code = codeLinesOf(content)
  for (const line of linesOf(content)) {
    const key = charKeyAt(chars, line.start)
    if (key !== null && !code.has(line.start)) startedLines.set(key, line)
  }

  const homes = homesByKey(lists)
  const current = checklistLinesFrom(content, title, chars)
  const { replaced } = compareChecklistLines(stored, current, isKnown)
  const replacements = new Map(replaced.map(({ from, to }) => [from, to]))
  const storedKeys = keysByWords(stored)

  /** Rows made before lines had keys take that of the only line that had their words. */
  function knownKey({ lineChar, parentId, anchor }: HandOverRow): string | null {
    if (lineChar !== null || parentId === null || !anchor) return lineChar
    return storedKeys.get(anchor.anchorText) ?? null
  }

  return {
    lists,
    lines,

    /** The key of the row's line; a line deleted and typed again has a new one. */
    currentKey(row: HandOverRow): string | null {
      const key = knownKey(row)
      return key === null ? null : (replacements.get(key) ?? key)
    },

    /** The list that a row already stands for by its key or its id. */
    homeOf: ({ id, lineChar }: HandOverRow) => homes.get(id) ?? homes.get(lineChar),

    startsLine: ({ lineChar }: HandOverRow) => startedLines.has(lineChar),

    /** Whether its character was deleted, or starts neither a line nor a box any more. */
    isLineGone(row: HandOverRow): boolean {
      const key = knownKey(row)
      return key !== null && !linesByKey.has(key) && !startedLines.has(key) && isKnown(key)
    },

    /** Whether its box is still there, before words of which it has none. */
    hasOtherWords(row: HandOverRow): boolean {
      const words = linesByKey.get(knownKey(row))?.line.words
      return words !== undefined && words !== row.anchor?.anchorText
    },

    /** Whether its line still reads as a heading, though no list may be below it. */
    hasHeading({ lineChar }: HandOverRow): boolean {
      const line = startedLines.get(lineChar)
      return line !== undefined && !isChecklistLine(line.text) && readHeading(line) !== null
    },
  }
}

/** Each list by its task's derived id, its own key and, without a heading, those of its lines. */
function homesByKey(lists: readonly ListEntry[]): Map<string | null, ListEntry> {
  const homes = new Map<string | null, ListEntry>()
  for (const list of lists) {
    const lineKeys = list.heading ? [] : list.lines.map(({ key }) => key)
    for (const key of [list.expectedTaskId, list.listKey, ...lineKeys]) {
      if (key !== null && !homes.has(key)) homes.set(key, list)
    }
  }
  return homes
}

/** The keys of stored lines by their words; null where several lines have the same. */
function keysByWords({ lines }: ChecklistRecord): Map<string, string | null> {
  const keys = new Map<string, string | null>()
  for (const { words, char } of lines) keys.set(words, keys.has(words) ? null : char)
  return keys
}
