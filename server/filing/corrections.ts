import type { AccountId, FendleId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { Database } from '../storage/database'
import { stemsOf } from './noteStems'

/** A note that the person moved from the fendle chosen by the server to another one. */
export type Correction = { text: string; fromId: FendleId; toId: FendleId }

const MAX_COMPARED = 100
const MAX_FEWSHOT_CORRECTIONS = 10

/** Finds the person's corrections, which a model gets as examples. Corrections of similar notes come first. */
export function createCorrections(db: Database) {
  db.exec(Sql`CREATE INDEX IF NOT EXISTS item_categories_corrected
    ON item_categories (account, deleted_at) WHERE assigned_by = 'llm' AND deleted_at IS NOT NULL`)
  const latest = db.prepare(Sql`
    SELECT substr(items.content, 1, 300) AS text, wrong.category_id AS fromId, chosen.category_id AS toId
    FROM item_categories wrong
    JOIN item_categories chosen ON chosen.account = wrong.account AND chosen.item_id = wrong.item_id
      AND chosen.assigned_by = 'user' AND chosen.deleted_at IS NULL
    JOIN items ON items.account = wrong.account AND items.id = wrong.item_id
      AND items.deleted_at IS NULL
    WHERE wrong.account = ? AND wrong.assigned_by = 'llm' AND wrong.deleted_at IS NOT NULL
    ORDER BY wrong.deleted_at DESC LIMIT ${MAX_COMPARED}`)

  return (account: AccountId, noteText: string): Correction[] => {
    const stems = new Set(stemsOf(noteText))
    const likeness = ({ text }: Correction) =>
      stemsOf(text).filter((stem) => stems.has(stem)).length
    return (latest.all(account) as Correction[])
      .map((correction) => ({ correction, likeness: likeness(correction) }))
      .sort((a, b) => b.likeness - a.likeness)
      .slice(0, MAX_FEWSHOT_CORRECTIONS)
      .map(({ correction }) => correction)
  }
}
