import type { AccountId, FendleId, NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { SharingPerson } from '@fendles/core/sharing/people'
import type { MemberRole } from '@fendles/core/wire/sharing'
import { type FendleScope, fendlesOfScopeSql } from '../fendles/fendlePage'
import { JSON_LIST_SQL, makeRead, type Read } from '../makeRead'
import { MAX_PREVIEW_CHARS, type NamedNote, namingColumnsSql } from '../notes/noteColumns'
import { personNameSql, SHARED_FENDLES_SQL, SHARED_NOTES_SQL } from './sharedCopies'

export type SharedNoteRow = NamedNote & {
  id: NoteId
  ownerId: AccountId
  ownerName: string | null
  role: MemberRole
  createdAt: string
  editedAt: string
  /** Only set when listing a fendle's notes: that fendle, or the nested one that the note is on. */
  fendleId: FendleId | null
  /** A JSON array of all fendles that the note is on and the person can see. Empty for the person's own notes. */
  fendleIds: string
}

export type SharedNoteList =
  | { kind: 'all' }
  /** Notes that aren't on any fendle the person can see. */
  | { kind: 'loose' }
  /** Notes on one fendle, which may be the person's own fendle. */
  | { kind: 'fendle'; scope: FendleScope }

/** Other people's notes, last changed first. */
export function sharedNotesRead(list: SharedNoteList, limit: number): Read<SharedNoteRow> {
  const { sql, params } = conditionOf(list)
  return makeRead(
    Sql`${sql.with} ${selectSharedNotesSql(sql.fendleId)} WHERE ${sql.where}
    ORDER BY n.updated_at DESC, n.id LIMIT ?`,
    [...params, limit],
  )
}

export function sharedNoteIdsRead(
  list: SharedNoteList,
): Read<Pick<SharedNoteRow, 'id' | 'createdAt' | 'editedAt'>> {
  const { sql, params } = conditionOf(list)
  return makeRead(
    Sql`${sql.with} SELECT n.id, n.created_at AS createdAt, n.updated_at AS editedAt
    FROM ${SHARED_NOTES_SQL}
    WHERE ${sql.where} ORDER BY n.updated_at DESC, n.id`,
    params,
  )
}

export type SharedNoteText = NamedNote & Pick<SharedNoteRow, 'id' | 'ownerName'>

export function sharedNoteTextsRead(ids: readonly NoteId[]): Read<SharedNoteText> {
  return makeRead(
    Sql`SELECT n.id, n.title, n.content, NULL AS sourceUrl, NULL AS enrichment,
      ${RECORDED_MS_SQL} AS recordedMs, ${personNameSql(Sql`n.owner_id`)} AS ownerName
    FROM shared_note_copies n WHERE n.id IN ${JSON_LIST_SQL}`,
    [JSON.stringify(ids)],
  )
}

/** Includes the person's own notes, but no notes on nested fendles. */
export function notesOnOthersFendleRead(fendleId: FendleId, limit: number): Read<SharedNoteRow> {
  return makeRead(
    Sql`SELECT * FROM (${selectSharedNotesSql(Sql`?1`)}
      WHERE n.id IN (SELECT item_id FROM shared_fendle_links WHERE fendle_id = ?1)
    UNION ALL SELECT i.id, i.user_id, ${personNameSql(Sql`i.user_id`)},
      'editor', ${namingColumnsSql(Sql`i`)},
      i.created_at, i.updated_at, ?1, '[]'
    FROM items i WHERE i.deleted_at IS NULL AND i.id IN (
      SELECT item_id FROM item_categories WHERE category_id = ?1 AND deleted_at IS NULL))
    ORDER BY editedAt DESC, id LIMIT ?2`,
    [fendleId, limit],
  )
}

function selectSharedNotesSql(fendleId: Sql): Sql {
  return Sql`SELECT n.id, n.owner_id AS ownerId, ${personNameSql(Sql`n.owner_id`)} AS ownerName, a.role,
      n.title, substr(n.content, 1, ${MAX_PREVIEW_CHARS}) AS content,
      NULL AS sourceUrl, NULL AS enrichment, ${RECORDED_MS_SQL} AS recordedMs,
      n.created_at AS createdAt, n.updated_at AS editedAt, ${fendleId} AS fendleId,
      (SELECT json_group_array(fendle_id) FROM shared_fendle_links WHERE item_id = n.id) AS fendleIds
    FROM ${SHARED_NOTES_SQL}`
}

/** Notes without text are named by the length of their recordings. */
const RECORDED_MS_SQL = Sql`iif(trim(n.content) = '', (
  SELECT sum(value ->> 'durationMs') FROM shared_note_details d, json_each(d.details, '$.recordings')
  WHERE d.id = n.id), NULL)`

export function sharedNoteCountRead(list: SharedNoteList): Read<{ count: number }> {
  const { sql, params } = conditionOf(list)
  return makeRead(
    Sql`${sql.with} SELECT count(*) AS count FROM ${SHARED_NOTES_SQL} WHERE ${sql.where}`,
    params,
  )
}

function conditionOf(list: SharedNoteList) {
  switch (list.kind) {
    case 'all':
      return { sql: { with: Sql``, where: Sql`true`, fendleId: Sql`NULL` }, params: [] }
    case 'loose':
      return { sql: { with: Sql``, where: IS_LOOSE_SQL, fendleId: Sql`NULL` }, params: [] }
    case 'fendle': {
      const { fendleId, onlyHere } = list.scope
      return {
        sql: {
          with: Sql`WITH RECURSIVE ${fendlesOfScopeSql(onlyHere)}`,
          where: IS_INSIDE_SQL,
          fendleId: FENDLE_INSIDE_SQL,
        },
        params: [fendleId],
      }
    }
  }
}

const IS_INSIDE_SQL = Sql`n.id IN (SELECT l.item_id FROM inside
  CROSS JOIN shared_fendle_links l ON l.fendle_id = inside.id)`

const FENDLE_INSIDE_SQL = Sql`(SELECT l.fendle_id FROM inside
  CROSS JOIN shared_fendle_links l ON l.fendle_id = inside.id WHERE l.item_id = n.id LIMIT 1)`

/** People who share fendles or notes with this person, owners of fendles first. */
export function sharersRead(): Read<Omit<SharingPerson, 'role'>> {
  return makeRead(
    Sql`SELECT sharer.id AS userId, ${personNameSql(Sql`sharer.id`)} AS name
    FROM (SELECT f.owner_id AS id, 0 AS place FROM ${SHARED_FENDLES_SQL}
      UNION ALL SELECT n.owner_id, 1 FROM ${SHARED_NOTES_SQL} WHERE ${IS_LOOSE_SQL}) sharer
    GROUP BY sharer.id ORDER BY min(place), name, userId`,
  )
}

const IS_LOOSE_SQL = Sql`NOT EXISTS (SELECT 1 FROM shared_fendle_links l WHERE l.item_id = n.id
  AND (EXISTS (SELECT 1 FROM shared_fendle_copies f WHERE f.fendle_id = l.fendle_id)
    OR EXISTS (SELECT 1 FROM categories c WHERE c.id = l.fendle_id AND c.deleted_at IS NULL)))`
