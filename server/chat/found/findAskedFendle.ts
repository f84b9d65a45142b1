import { buildFendleTree, subtreeIds } from '@fendles/core/fendles/fendleTree'
import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { collapseWhitespace, foldCase, straightenApostrophes } from '@fendles/core/ids/textFolding'
import { noteFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { foldLetters } from '@fendles/core/search/foldLetters'
import { visibleFendles } from '../../operations/liveFendles'
import { type AccountRows, IS_ONE_OF_SQL } from '../../storage/accountRows'
import { findRelevantWords } from './findRelevantWords'
import { newestFirst } from './newestFirst'

export type AskedFendle = {
  name: string
  /** Newest first, including the notes on fendles inside this one. */
  noteIds: NoteId[]
  /** True for "What did I save about Dentist?", false for "When is the dentist?" */
  wantsAll: boolean
}

/** Matches questions about everything on a fendle, which is named elsewhere in the question. */
const WANTS_ALL =
  /\b(?:about|anything|everything|fendle|filed?|in|list|notes?|on|saved?|show|under|write|wrote)\b/

/**
 * Finds the fendle if a question is about nothing but its name, as in "What did I save about R&D?". Null if there is no
 * such fendle or it has no notes.
 */
export function findAskedFendle(rows: AccountRows, question: string): AskedFendle | null {
  const plainQuestion = normalizeSpelling(question)
  const named = visibleFendles(rows).flatMap(({ id, name }) => {
    const plainName = normalizeSpelling(name)
    const rest = withoutName(plainQuestion, plainName)
    const isOnlyTopic = rest !== null && findRelevantWords(rest).length === 0
    return isOnlyTopic ? { id, name, rest, length: plainName.length } : []
  })
  const longest = Math.max(...named.map(({ length }) => length))
  const meant = named.filter(({ length }) => length === longest)
  const [first] = meant
  if (!first) return null
  const fendleIds = meant.map(({ id }) => id)
  const noteIds = notesInside(rows, fendleIds, NO_TYPED_TASK_SQL)
  const wantsAll = WANTS_ALL.test(first.rest)
  return noteIds.length > 0 ? { name: first.name, noteIds, wantsAll } : null
}

export function normalizeSpelling(text: string): string {
  const folded = foldCase(collapseWhitespace(text)).replace(/\p{L}+/gu, foldLetters)
  return straightenApostrophes(folded)
}

/** Null if the question doesn't contain the name as a whole. */
function withoutName(question: string, name: string): string | null {
  if (name === '' || !question.includes(name)) return null
  const whole = new RegExp(
    `(?<![^\\s\\p{Ps}\\p{Pi}"'])${RegExp.escape(name)}(?![^\\s\\p{Pe}\\p{Pf}"'.,:;?!…])`,
    'u',
  )
  return whole.test(question) ? question.replace(whole, ' ') : null
}

/** The account's notes on these fendles and on all fendles inside them, newest first. Leaves out archived notes. */
export function notesInside(
  rows: AccountRows,
  fendleIds: readonly FendleId[],
  condition = Sql`TRUE`,
): NoteId[] {
  const tree = buildFendleTree(visibleFendles(rows))
  const inside = fendleIds.flatMap((id) => [...subtreeIds(tree, id)])
  const onThem = Sql`"deleted_at" IS NULL AND "category_id" ${IS_ONE_OF_SQL}`
  const filings = rows.where(noteFilings, onThem, JSON.stringify(inside))
  const noteIds = JSON.stringify(filings.map(({ item_id }) => item_id))
  const shown = Sql`"id" ${IS_ONE_OF_SQL} AND "deleted_at" IS NULL AND "status" <> 'archived'
    AND "parent_item_id" IS NULL AND ${condition}`
  return newestFirst(rows, rows.idsWhere(notes, shown, noteIds))
}

/** Leaves out notes whose whole text is a task, because they are listed as tasks. */
export const NO_TYPED_TASK_SQL = Sql`NOT EXISTS (SELECT 1 FROM item_entities link
  JOIN entities task ON task.account = link.account AND task.id = link.entity_id
  WHERE link.account = items.account AND link.item_id = items.id AND link.deleted_at IS NULL
    AND task.kind = 'task' AND task.deleted_at IS NULL
    AND link.anchor_text = trim(items.content, char(32, 9, 10, 13)))`
