import * as Y from 'yjs'
import type { AccountId } from '../ids/recordId'
import { SERVER_CLIENT_IDS } from './writerIds'

export type WriterActions = {
  userId: AccountId
  /** Text with these Yjs client ids counts as written by `userId`. */
  writerIds: readonly number[]
  /** An update that contains the deletions made by `userId`. */
  removed: Uint8Array | null
}

export type ChangeMarks = LineMarks & {
  titleBy: AccountId[]
}

type LineMarks = {
  lines: ChangedLine[]
  removedLines: number
  removedBy: AccountId[]
}

type ChangedLine = {
  /** The index in the current text. */
  line: number
  isNew: boolean
  by: AccountId[]
}

type Context = {
  /** The note's document when the person last looked, as an update. */
  lastSeen: Uint8Array
  me: AccountId
  /** Counts as the author of all changes by unknown writers. If it's null, those changes aren't marked. */
  owner: AccountId | null
  writers: readonly WriterActions[]
}

/**
 * Marks what others changed in a note since the person last looked. Returns null if one of the updates in `context`
 * can't be read.
 */
export function changeMarks(document: Y.Doc, context: Context): ChangeMarks | null {
  const seenDocument = new Y.Doc({ guid: 'note' })
  try {
    Y.applyUpdate(seenDocument, context.lastSeen)
    const who = findAuthors(document, context)
    const marksOf = (root: 'title' | 'body') =>
      lineMarks(
        { text: document.getText(root), seenDocument, seenText: seenDocument.getText(root) },
        who,
      )
    return { ...marksOf('body'), titleBy: whoChangedLines(marksOf('title')) }
  } catch {
    return null
  } finally {
    seenDocument.destroy()
  }
}

export function whoChangedLines({ lines, removedBy }: LineMarks): AccountId[] {
  return [...new Set([...lines.flatMap(({ by }) => by), ...removedBy])]
}

/**
 * Who wrote or removed a character. Null for the person's own changes and the server's line breaks.
 */
type Authors = { wrote(id: Y.ID): AccountId | null; removed(id: Y.ID): AccountId | null }

function findAuthors(document: Y.Doc, { me, owner, writers }: Context): Authors {
  const byWriter = new Map(
    writers.flatMap(({ userId, writerIds }) => writerIds.map((id) => [id, userId] as const)),
  )
  // This device's client id may not be among the server's writers yet.
  byWriter.set(document.clientID, me)
  const removals = writers.flatMap(({ userId, removed }) =>
    removed ? [{ userId, deleted: Y.decodeUpdate(removed).ds }] : [],
  )
  const unlessMine = (userId: AccountId | null) => (userId === me ? null : userId)
  return {
    wrote: ({ client }) =>
      // A line break that the server added between two people's texts isn't anybody's change.
      client === SERVER_CLIENT_IDS.split ? null : unlessMine(byWriter.get(client) ?? owner),
    removed: (id) =>
      unlessMine(removals.find(({ deleted }) => Y.isDeleted(deleted, id))?.userId ?? owner),
  }
}

type SeenLine = {
  /** The index of this line in the current text. Null if the line was deleted. */
  currentLine: number | null
  removedBy: Set<AccountId>
}

type Texts = {
  text: Y.Text
  seenDocument: Y.Doc
  seenText: Y.Text
}

function lineMarks(
  { text, seenDocument, seenText }: Texts,
  { wrote, removed }: Authors,
): LineMarks {
  const seenUpTo = Y.decodeStateVector(Y.encodeStateVector(seenDocument))
  const deletedBefore = Y.createDeleteSetFromStructStore(seenDocument.store)
  const letters = lettersOf(seenText)
  const currentLines = new Map<number, { hasOld: boolean; by: Set<AccountId> }>()
  const seenLines: SeenLine[] = []
  let line = 0
  let seenLine: SeenLine = { currentLine: null, removedBy: new Set() }
  const getLine = () => {
    const marks = currentLines.get(line) ?? { hasOld: false, by: new Set() }
    currentLines.set(line, marks)
    return marks
  }
  /** A line whose words were all replaced still counts as the same line. */
  const matchRewrittenLine = () => {
    const written = currentLines.get(line)
    if (seenLine.currentLine !== null || seenLine.removedBy.size === 0) return
    if (!written || written.hasOld) return
    written.hasOld = true
    seenLine.currentLine = line
  }

  for (let item = text._start; item; item = item.right) {
    if (!item.countable && !item.deleted) continue
    const words = item.content instanceof Y.ContentString ? item.content.str : null
    for (let index = 0; index < item.length; index++) {
      const id = Y.createID(item.id.client, item.id.clock + index)
      const wasSeen = id.clock < (seenUpTo.get(id.client) ?? 0)
      if (wasSeen ? Y.isDeleted(deletedBefore, id) : item.deleted) continue
      const letter = words?.[index] ?? letters.get(keyOf(id))
      const isBreak = letter === '\n'
      if (!isBreak && !wasSeen) {
        const by = wrote(id)
        if (by) getLine().by.add(by)
      } else if (!isBreak && item.deleted) {
        const by = removed(id)
        if (by) seenLine.removedBy.add(by)
      } else if (!isBreak) {
        getLine().hasOld = true
        seenLine.currentLine = line
      }
      if (isBreak && wasSeen) {
        if (!item.deleted) matchRewrittenLine()
        seenLines.push(seenLine)
        seenLine = { currentLine: null, removedBy: new Set() }
      }
      if (isBreak && !item.deleted) line++
    }
  }
  matchRewrittenLine()
  seenLines.push(seenLine)

  const gone = seenLines.filter(
    ({ currentLine, removedBy }) => currentLine === null && removedBy.size > 0,
  )
  for (const { currentLine, removedBy } of seenLines) {
    for (const by of removedBy) if (currentLine !== null) currentLines.get(currentLine)?.by.add(by)
  }
  const [before = [], now = []] = [seenText, text].map(linesWithoutNumbers)
  const same = new Set(
    seenLines.flatMap(({ currentLine }, index) =>
      currentLine !== null && before[index] === now[currentLine] ? currentLine : [],
    ),
  )
  return {
    lines: [...currentLines]
      .filter(([number, { by }]) => by.size > 0 && !same.has(number))
      .map(([number, { hasOld, by }]) => ({ line: number, isNew: !hasOld, by: [...by] })),
    removedLines: gone.length,
    removedBy: [...new Set(gone.flatMap(({ removedBy }) => [...removedBy]))],
  }
}

/** Without the numbers of list items, because an added item changes those of all items below it. */
function linesWithoutNumbers(text: Y.Text): string[] {
  return text
    .toString()
    .replace(/^([ \t>]*)\d+(?=[.)] )/gm, '$1')
    .split('\n')
}

/** Reads the letters of the earlier document, because the current one no longer contains deleted letters. */
function lettersOf(seen: Y.Text): Map<string, string> {
  const letters = new Map<string, string>()
  for (let item = seen._start; item; item = item.right) {
    if (item.deleted || !(item.content instanceof Y.ContentString)) continue
    for (const [index, letter] of item.content.str.split('').entries()) {
      letters.set(keyOf({ client: item.id.client, clock: item.id.clock + index }), letter)
    }
  }
  return letters
}

const keyOf = ({ client, clock }: Pick<Y.ID, 'client' | 'clock'>) => `${client} ${clock}`
