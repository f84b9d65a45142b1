import type { ThingId } from '../../../ids/recordId'
import { groupBy } from '../../../values/groupBy'
import { isChecklistLine } from '../boxLine'
import { readHeading } from '../checklistHeading'
import { type ChecklistRecord, checklistRecordFrom } from '../checklistRecord'
import { parseChecklists } from '../checklists'
import { codeLinesOf } from '../codeLines'
import { checklistListTaskId } from '../derivedTaskId'
import { type KeyedChecklist, type KeyedLine, keyedChecklist } from '../keyedChecklist'
import { charKeyAt, type LineChars, parseCharKey } from '../lineChars'
import { type AddedValues, isLive, lineTasksAmong } from '../linkedTask'
import { replacedLines } from '../replacedLines'
import { linesOf, type TextLine } from '../textLines'
import { type HandOverRow, mergeableRows } from './handOverRow'

export type HandOverInput = {
  content: string
  title: string | null
  chars: LineChars
  /** Whether the document contains this character, or contained it before it was deleted. */
  isKnown: (key: string) => boolean
  /** The checklists in the earlier text, to which `rows` belong. */
  stored: ChecklistRecord
  /** The note's id, which task ids are derived from. */
  scope: string
  rows: readonly HandOverRow[]
  /**
   * Limits matching by words. Lines with these keys can match any unused row with the same words,
   * other lines only the rows in `displaced`.
   */
  onlyLines?: ReadonlySet<string>
}

export type ListEntry = KeyedChecklist & {
  /** The id that every device derives for the task of this list. */
  expectedTaskId: string | null
}

/**
 * "key": the row was found by the key of its line, "words": by its words. "revive": the row was deleted and is
 * restored.
 */
export type LineMatch = { row: HandOverRow; how: 'key' | 'words' | 'revive' }

/** "held": the person deleted the list's task, so no new one is created. */
export type ListDecision = { kind: 'kept'; row: HandOverRow; revive: boolean } | { kind: 'held' }

/** "second_row": the task is merged into another task for the same line or list. */
export type Removal =
  | {
      why: 'second_row'
      id: ThingId
      into: ThingId
      handOver?: Partial<AddedValues>
    }
  | { why: 'line_gone'; id: ThingId }

/** The row's line is now identified by a different character. */
export type KeyChange = { id: ThingId; lineChar: string }

/** The decisions made so far, and lookups that every step uses. */
export type HandOverState = ReturnType<typeof startHandOver>

export function startHandOver(input: HandOverInput) {
  const { stored, rows } = input
  const text = readNewText(input)
  const subtasks = groupBy(rows, ({ parentId }) => parentId)
  const lineRows = lineTasksAmong(rows)
  const rowsByKey = groupBy(lineRows, text.currentKey)
  const rowsByWords = groupBy(lineRows, ({ anchor }) => anchor?.anchorText ?? null)

  /** Rows that aren't used by any decision yet. */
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
    /** Lines whose task the person deleted. They get no new one. */
    leftToPerson: new Set<KeyedLine>(),
    /** Rows whose checkbox now has another row's words, as when two lines change places. */
    displaced: new Set<HandOverRow>(),
    listTasks: new Map<ListEntry, ListDecision>(),
    removals,
    keyChanges,
    /** Duplicate list tasks that couldn't be merged into the one that was kept. */
    extra: new Set<HandOverRow>(),
    /** List tasks that no longer belong to a list in the text, but keep their subtasks. */
    keepingLines: new Set<HandOverRow>(),

    freeOfKey: (key: string) => (rowsByKey.get(key) ?? []).filter((row) => free.has(row)),
    freeOfWords: (words: string) => (rowsByWords.get(words) ?? []).filter((row) => free.has(row)),
    liveSubtasksOf: ({ id }: HandOverRow) => (subtasks.get(id) ?? []).filter(isLive),

    changeKey({ id, lineChar }: HandOverRow, key: string | null) {
      if (key !== null && key !== lineChar) keyChanges.push({ id, lineChar: key })
    },

    /** Merges duplicate rows into the kept one, except those with contradicting values. */
    fold(duplicates: readonly HandOverRow[], kept: HandOverRow, listName: string) {
      for (const [duplicate, handOver] of mergeableRows(kept, duplicates, listName)) {
        removals.set(duplicate.id, {
          why: 'second_row',
          id: duplicate.id,
          into: kept.id,
          ...(Object.keys(handOver).length > 0 && { handOver }),
        })
      }
    },
  }
}

function readNewText({ content, title, chars, isKnown, stored, scope }: HandOverInput) {
  const lists = parseChecklists(content, title).map((checklist): ListEntry => {
    const keyed = keyedChecklist(checklist, content, chars)
    const listChar = parseCharKey(keyed.listKey)
    return { ...keyed, expectedTaskId: listChar && checklistListTaskId(scope, listChar) }
  })
  const lines = lists.flatMap((list) => list.lines)
  const linesByKey = new Map(lines.map((entry) => [entry.key, entry]))
  const textLinesByKey = new Map<string | null, TextLine>()
  const code = codeLinesOf(content)
  for (const line of linesOf(content)) {
    const key = charKeyAt(chars, line.start)
    if (key !== null && !code.has(line.start)) textLinesByKey.set(key, line)
  }

  const homes = homesByKey(lists)
  const current = checklistRecordFrom(content, title, chars)
  const replacements = new Map(
    replacedLines(stored, current, isKnown).map(({ from, to }) => [from, to]),
  )
  const storedKeys = keysByWords(stored)

  /**
   * The row's `lineChar`. Older rows have none and get the key of the line with the same words,
   * unless there are several such lines.
   */
  function knownKey({ lineChar, parentId, anchor }: HandOverRow): string | null {
    if (lineChar !== null || parentId === null || !anchor) return lineChar
    return storedKeys.get(anchor.anchorText) ?? null
  }

  return {
    lists,
    lines,

    /** The current key of the row's line. A line that was deleted and typed again has a new one. */
    currentKey(row: HandOverRow): string | null {
      const key = knownKey(row)
      return key === null ? null : (replacements.get(key) ?? key)
    },

    /** The list that a list task already belongs to, found by the task's id or `lineChar`. */
    homeOf: ({ id, lineChar }: HandOverRow) => homes.get(id) ?? homes.get(lineChar),

    startsLine: ({ lineChar }: HandOverRow) => textLinesByKey.has(lineChar),

    /**
     * Whether the character that identifies the row's line no longer starts a checkbox or a line.
     * Lines in code blocks don't count.
     */
    isLineGone(row: HandOverRow): boolean {
      const key = knownKey(row)
      return key !== null && !linesByKey.has(key) && !textLinesByKey.has(key) && isKnown(key)
    },

    /** Whether the row's checkbox still exists but is now followed by other words. */
    hasOtherWords(row: HandOverRow): boolean {
      const words = linesByKey.get(knownKey(row))?.line.words
      return words !== undefined && words !== row.anchor?.anchorText
    },

    /** Whether the row's line is still a heading, even if there is no list below it. */
    hasHeading({ lineChar }: HandOverRow): boolean {
      const line = textLinesByKey.get(lineChar)
      return line !== undefined && !isChecklistLine(line.text) && readHeading(line) !== null
    },
  }
}

/**
 * Finds lists by the derived id of their task, by their own key and, for lists without a heading, by the keys of
 * their lines.
 */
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

/** Null if several lines have the same words. */
function keysByWords({ lines }: ChecklistRecord): Map<string, string | null> {
  const keys = new Map<string, string | null>()
  for (const { words, char } of lines) keys.set(words, keys.has(words) ? null : char)
  return keys
}
