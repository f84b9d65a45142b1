import type { SQLInputValue } from 'node:sqlite'
import { timeBound } from '@fendles/core/dates/rowTime'
import type { SearchSource } from '@fendles/core/search/searchFilters'
import type { searchByMeaningRequestSchema } from '@fendles/core/wire/search'
import type { z } from 'zod'

type Filters = Omit<z.output<typeof searchByMeaningRequestSchema>, 'q' | 'limit' | 'offset'>

/** Tells which of the given notes a search may show. Takes the account as "?1", the ids as "?2". */
export function shownNotesStatement(filters: Filters): { sql: string; params: SQLInputValue[] } {
  const conditions = ['note.deleted_at IS NULL', 'note.parent_item_id IS NULL']
  const params: SQLInputValue[] = []
  function narrow(condition: string, ...values: SQLInputValue[]): void {
    conditions.push(`(${condition})`)
    params.push(...values)
  }
  if (!filters.include_archived) narrow("note.status <> 'archived'")
  if (filters.category_id) narrow(filters.only_here ? ON_FENDLE : UNDER_FENDLE, filters.category_id)
  if (filters.has_task) narrow(HAS_OPEN_TASK)
  if (filters.kinds?.length) narrow(HAS_THING_OF_KIND, JSON.stringify(filters.kinds))
  if (filters.saved_after) narrow('note.created_at >= ?', timeBound(filters.saved_after))
  if (filters.saved_before) narrow('note.created_at < ?', timeBound(filters.saved_before))
  if (filters.content) narrow(HAS_CONTENT[filters.content])
  const sql = `SELECT note.id FROM items AS note WHERE note.account = ?1
    AND note.id IN (SELECT value FROM json_each(?2)) AND ${conditions.join(' AND ')}`
  return { sql, params }
}

const FILED_SQL = `note.id IN (SELECT item_id FROM item_categories
  WHERE account = ?1 AND deleted_at IS NULL AND category_id`
const ON_FENDLE = `${FILED_SQL} = ?)`
// UNION, not UNION ALL, ends the walk where parents form a loop.
const UNDER_FENDLE = `${FILED_SQL} IN (WITH RECURSIVE tree(id) AS (SELECT ?
  UNION SELECT child.id FROM categories AS child JOIN tree ON child.parent_id = tree.id
  WHERE child.account = ?1 AND child.deleted_at IS NULL) SELECT id FROM tree))`

const HAS_OPEN_TASK = hasThing("thing.kind = 'task' AND thing.state IS NOT 'done'")
const HAS_THING_OF_KIND = hasThing('thing.kind IN (SELECT value FROM json_each(?))')

function hasThing(condition: string): string {
  return `EXISTS (SELECT 1 FROM item_entities AS link JOIN entities AS thing
      ON thing.account = link.account AND thing.id = link.entity_id
    WHERE link.account = ?1 AND link.item_id = note.id AND link.deleted_at IS NULL
      AND thing.deleted_at IS NULL AND ${condition})`
}

const HAS_CONTENT: Record<SearchSource, string> = {
  photos: hasFile("kind = 'image'"),
  videos: hasFile("kind = 'video'"),
  audio: `${hasFile("mime LIKE 'audio/%'")} OR ${hasRecording()}`,
  recordings: hasRecording(),
  files: hasFile("kind IN ('pdf', 'file')"),
  links: 'note.source_url IS NOT NULL',
}

function hasFile(condition: string): string {
  return `note.id IN (SELECT item_id FROM attachments
    WHERE account = ?1 AND deleted_at IS NULL AND ${condition})`
}

function hasRecording(): string {
  return 'note.id IN (SELECT item_id FROM recordings WHERE account = ?1 AND deleted_at IS NULL)'
}
