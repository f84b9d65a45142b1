/*
 * Proposes descriptions for live fendles that have none and hold enough notes. Earlier acts and
 * the fendle rows decide which fendles are candidates, then one call asks for the descriptions of
 * a limited number of them, and each one that comes back becomes an act. Without a model it finds
 * nothing.
 */
import { isInboxFendle } from '@fendles/core/fendles/inboxFendle'
import { fendles, noteFilings } from '@fendles/core/schema/fendleTables'
import { Sql } from '@fendles/core/schema/sql'
import { librarian_acts } from '../../storage/serverTables'
import { mayActAlone } from '../acts/mayActAlone'
import { type ProposedAct, readAct } from '../acts/proposedAct'
import { askForDescriptions, MAX_DESCRIBED } from '../describe/describeFendles'
import type { LibrarianWork } from '../model/librarianWork'
import type { Found } from './proposeFound'

/** With fewer notes, it isn't clear yet what a fendle is for. */
const MIN_NOTES = 3

/** Each fendle is described only once: if the person clears the description, it stays empty. */
export async function findDescriptions(night: LibrarianWork): Promise<Found[]> {
  const { context, rows, asker } = night
  if (!asker) return []
  // Declined acts don't count, so a fendle whose proposed description was declined can be picked
  // again. An act with another status rules its fendle out.
  const describesFendle = Sql`"op_type" = 'write_category_description' AND "status" <> 'declined'`
  const described = new Set(
    rows.where(librarian_acts, describesFendle).map((stored) => {
      const { payload } = readAct(stored)
      return 'categoryId' in payload ? payload.categoryId : null
    }),
  )
  const bare = rows.where(fendles, Sql`"deleted_at" IS NULL`).filter((fendle) => {
    const { id, name, parent_id: parentId, description } = fendle
    if (description?.trim() || described.has(id) || isInboxFendle({ parentId, name })) return false
    // Reading at most three rows is enough to know that there are three, however many notes the
    // fendle holds.
    const few = { order: Sql`rowid`, limit: MIN_NOTES }
    const onIt = Sql`"category_id" = ? AND "deleted_at" IS NULL`
    return rows.first(noteFilings, few, onIt, id).length === MIN_NOTES
  })
  // Fendles past the limit get no act here, so they can still be candidates in a later pass.
  const some = bare.slice(0, MAX_DESCRIBED).map(({ id }) => id)
  const { filing } = context
  const found = await askForDescriptions({ rows, filing, asker }, some)
  return [...found].map(([categoryId, description]) => {
    const payload = { categoryId, description }
    const act: ProposedAct = { opType: 'write_category_description', payload }
    return { act, mayActAlone: mayActAlone(rows, act) }
  })
}
