import type { LibraryReader } from '../database/port'
import { JSON_LIST_SQL, makeRead, type Read, readOnce } from './makeRead'

// The pairs of notes and fendles, and of things and fendles, in the order of their filing.

export type NoteFiling = { itemId: string; categoryId: string }
export type ThingFiling = { entityId: string; categoryId: string }

export function itemCategoryIdsRead(noteIds: readonly string[]): Read<NoteFiling> {
  return makeRead(noteFilings(`AND ic.item_id IN ${JSON_LIST_SQL}`), [JSON.stringify(noteIds)])
}

export function allItemCategoryIdsRead(): Read<NoteFiling> {
  return makeRead(noteFilings(''))
}

function noteFilings(condition: string): string {
  return `SELECT ic.item_id AS itemId, ic.category_id AS categoryId
    FROM item_categories ic JOIN items i ON i.id = ic.item_id
    WHERE ic.deleted_at IS NULL AND i.deleted_at IS NULL ${condition}
    ORDER BY ic.created_at, ic.category_id`
}

/** The notes that a fendle's page shows. */
export function fendleMemberIdsRead(fendleIds: readonly string[]): Read<NoteFiling> {
  return notesOnFendles(fendleIds, "AND i.status <> 'archived' AND i.parent_item_id IS NULL")
}

/** All notes on these fendles, archived ones and parts of other notes too. */
export function fendleHolderNotesRead(fendleIds: readonly string[]): Read<NoteFiling> {
  return notesOnFendles(fendleIds, '')
}

function notesOnFendles(fendleIds: readonly string[], condition: string): Read<NoteFiling> {
  return makeRead(
    `SELECT ic.category_id AS categoryId, ic.item_id AS itemId
    FROM item_categories ic JOIN items i ON i.id = ic.item_id
    WHERE ic.category_id IN ${JSON_LIST_SQL}
      AND ic.deleted_at IS NULL AND i.deleted_at IS NULL ${condition}
    ORDER BY ic.created_at, ic.item_id`,
    [JSON.stringify(fendleIds)],
  )
}

export function fendleHolderThingsRead(fendleIds: readonly string[]): Read<ThingFiling> {
  return makeRead(
    `SELECT ec.category_id AS categoryId, ec.entity_id AS entityId
    FROM entity_categories ec JOIN entities e ON e.id = ec.entity_id
    WHERE ec.category_id IN ${JSON_LIST_SQL}
      AND ec.deleted_at IS NULL AND e.deleted_at IS NULL
    ORDER BY ec.created_at, ec.entity_id`,
    [JSON.stringify(fendleIds)],
  )
}

/** The fendles of every note that is on one. */
export async function getAllItemCategoryIds(db: LibraryReader): Promise<Map<string, string[]>> {
  const filings = await readOnce(db, allItemCategoryIdsRead())
  return idLists(filings.map(({ itemId, categoryId }) => [itemId, categoryId]))
}

/** The notes and then the things on each of these fendles. */
export async function getFendleHolderIds(
  db: LibraryReader,
  fendleIds: readonly string[],
): Promise<Map<string, string[]>> {
  if (fendleIds.length === 0) return new Map()
  const notes = await readOnce(db, fendleHolderNotesRead(fendleIds))
  const things = await readOnce(db, fendleHolderThingsRead(fendleIds))
  const holders = idLists([
    ...notes.map(({ categoryId, itemId }) => [categoryId, itemId] as const),
    ...things.map(({ categoryId, entityId }) => [categoryId, entityId] as const),
  ])
  for (const id of fendleIds) if (!holders.has(id)) holders.set(id, [])
  return holders
}

function idLists(pairs: (readonly [key: string, id: string])[]): Map<string, string[]> {
  const lists = new Map<string, string[]>()
  for (const [key, id] of pairs) {
    const list = lists.get(key)
    if (list) list.push(id)
    else lists.set(key, [id])
  }
  return lists
}
