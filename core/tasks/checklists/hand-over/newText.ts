import { isChecklistLine } from '../boxLine'
import { boxCharOf } from '../checklistBoxes'
import { readHeading } from '../checklistHeading'
import { type ChecklistRecord, checklistLinesFrom } from '../checklistRecord'
import { parseChecklists } from '../checklists'
import { compareChecklistLines } from '../compareChecklistLines'
import { checklistListTaskId } from '../derivedTaskId'
import { type CharId, charKey, type LineChars } from '../lineChars'
import { linesOf, type TextLine } from '../textLines'
import type { HandOverRow, ListEntry } from './handOverRow'

export type NoteVersions = {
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
}

/** The checklists of the new text, and where the rows of the stored version stand in it. */
export function readNewText(versions: NoteVersions) {
  const { content, title, chars, isKnown, stored } = versions
  const lists = listEntries(versions)
  const lines = lists.flatMap((list) => list.lines)
  const linesByKey = new Map(lines.map((entry) => [entry.key, entry]))
  const startedLines = linesByFirstChar(content, chars)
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

  /** The key of the row's line; a line deleted and typed again has a new one. */
  function currentKey(row: HandOverRow): string | null {
    const key = knownKey(row)
    return key === null ? null : (replacements.get(key) ?? key)
  }

  return {
    lists,
    lines,
    currentKey,
    lineStartOf: (key: string | null) => startedLines.get(key)?.start,
    /** The list that a row already stands for by its key or its id. */
    homeOf: ({ id, lineChar }: HandOverRow) => homes.get(id) ?? homes.get(lineChar),

    /** Whether its character was deleted, or starts neither a line nor a box any more. */
    isLineGone(row: HandOverRow): boolean {
      const key = knownKey(row)
      return key !== null && !linesByKey.has(key) && !startedLines.has(key) && isKnown(key)
    },

    /** Whether its line still reads as a heading, though no list may be below it. */
    hasHeading({ lineChar }: HandOverRow): boolean {
      const line = startedLines.get(lineChar)
      return line !== undefined && !isChecklistLine(line.text) && readHeading(line) !== null
    },
  }
}

function listEntries({ content, title, chars, scope }: NoteVersions): ListEntry[] {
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

function linesByFirstChar(content: string, chars: LineChars): Map<string | null, TextLine> {
  const lines = new Map<string | null, TextLine>()
  for (const line of linesOf(content)) {
    const char = chars.idAt(line.start)
    if (char) lines.set(charKey(char), line)
  }
  return lines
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
