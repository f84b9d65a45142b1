import { isoNow } from '@fendles/core/dates/rowTime'
import { foldFendleName } from '@fendles/core/fendles/fendleNames'
import { fendleCreateProblem } from '@fendles/core/fendles/fendleRules'
import { type FendleId, type NoteId, newId } from '@fendles/core/ids/recordId'
import { collapseWhitespace } from '@fendles/core/ids/textFolding'
import { Sql } from '@fendles/core/schema/sql'
import { fendleSuggestions } from '@fendles/core/schema/suggestionTables'
import { levelsWith } from '../operations/fendleLevels'
import { liveFendle } from '../operations/fendleTwins'
import { liveFendlesIn } from '../operations/liveFendles'
import { readSettings } from '../people/personSettings'
import type { AccountRows } from '../storage/accountRows'

export type FendleIdea = { name: string; parentId: FendleId }

/** Longer names are ignored, because the language model probably wrote a sentence. */
const MAX_NAME_LENGTH = 40

/** Suggests each fendle only once, so one that the person turned down doesn't come back. */
export function suggestFendle(rows: AccountRows, noteId: NoteId, idea: FendleIdea): void {
  if (!readSettings(rows.db, rows.account).aiSuggestSubcategories) return
  const name = collapseWhitespace(idea.name)
  const parent = liveFendle(rows, idea.parentId)
  if (!parent || name.length > MAX_NAME_LENGTH) return
  const siblings = liveFendlesIn(rows, parent.id)
  const namedParent = { id: parent.id, name: parent.name, parentId: parent.parent_id }
  const id = newId()
  const levels = levelsWith(rows, parent.id, [id])
  if (fendleCreateProblem({ name, parentId: parent.id, parent: namedParent, siblings, levels }))
    return
  const isKnown = rows
    .where(fendleSuggestions, Sql`"parent_category_id" = ?`, parent.id)
    .some((one) => foldFendleName(one.name ?? '') === foldFendleName(name))
  if (isKnown) return
  const now = isoNow()
  rows.insert(fendleSuggestions, {
    id,
    name,
    parent_category_id: parent.id,
    source: 'capture',
    source_item_id: noteId,
    status: 'pending',
    created_at: now,
    updated_at: now,
  })
}
