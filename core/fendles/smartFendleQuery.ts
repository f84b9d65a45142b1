import { timeBound } from '../dates/rowTime'
import type { SmartFendleFilters } from './smartFendle'

/** The read of the notes that a smart fendle finds, the newest first. */
export function smartFendleQuery(filters: SmartFendleFilters): { sql: string; params: string[] } {
  const conditions = ['deleted_at IS NULL', "status != 'archived'", 'parent_item_id IS NULL']
  const params: string[] = []
  function narrow(condition: string, ...values: string[]): void {
    conditions.push(condition)
    params.push(...values)
  }

  const { text, fendleIds, thingKinds, hasOpenTask, savedAfter, savedBefore } = filters
  if (text !== undefined) {
    const pattern = `%${text.replace(/[\\%_]/g, '\\$&')}%`
    narrow("(title LIKE ? ESCAPE '\\' OR content LIKE ? ESCAPE '\\')", pattern, pattern)
  }
  if (fendleIds) {
    narrow(
      `id IN (SELECT item_id FROM item_categories
        WHERE deleted_at IS NULL AND category_id IN (SELECT value FROM json_each(?)))`,
      JSON.stringify(fendleIds),
    )
  }
  if (thingKinds) {
    narrow(withThing('kind IN (SELECT value FROM json_each(?))'), JSON.stringify(thingKinds))
  }
  if (hasOpenTask) narrow(withThing("kind = 'task' AND coalesce(state, 'open') = 'open'"))
  if (savedAfter !== undefined) narrow('created_at >= ?', timeBound(savedAfter))
  if (savedBefore !== undefined) narrow('created_at < ?', timeBound(savedBefore))

  return {
    sql: `SELECT id, title, content, created_at FROM items
      WHERE ${conditions.join(' AND ')} ORDER BY created_at DESC, id DESC`,
    params,
  }
}

function withThing(condition: string): string {
  return `id IN (SELECT item_id FROM item_entities WHERE deleted_at IS NULL AND entity_id IN
    (SELECT id FROM entities WHERE deleted_at IS NULL AND ${condition}))`
}
