import type { AccountId, FendleId, NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { MemberRole, ShareEnd } from '@fendles/core/wire/sharing'
import { noteAccessName } from '../../schema/noteAccessName'
import { jsonObjectSql, makeRead, type Read } from '../makeRead'
import { personNameSql } from './sharedCopies'

/** What a note's id refers to on this device. */
export type WhoseNote =
  | { kind: 'mine'; isDeleted: boolean }
  | SharedNote
  /** The person has access, but the note hasn't been downloaded yet. */
  | { kind: 'on_its_way' }
  /** Someone else's note that the person no longer has access to. `reason` is null if unknown. */
  | { kind: 'ended'; reason: ShareEnd | null; ownerName: string | null }
  | { kind: 'saved_thing' }
  /** Nothing was found, but the library is still downloading. */
  | { kind: 'looking' }
  | { kind: 'not_here' }

export type SharedNote = {
  kind: 'shared'
  role: MemberRole
  title: string | null
  createdAt: string
  ownerName: string | null
  /** False if the person sees the note only because it is on a shared fendle. They can't leave such a note. */
  isSharedItself: boolean
  sharedFendles: NamedFendle[]
  /** The person's own fendles that contain the note. */
  ownFendles: NamedFendle[]
}

type NamedFendle = { id: FendleId; name: string }

type WhoseNoteRow = {
  own: 'live' | 'deleted' | null
  isThing: number
  hasEnded: number
  endReason: ShareEnd | null
  endOwner: string | null
  role: MemberRole | null
  hasCopy: number
  title: string | null
  createdAt: string
  ownerName: string | null
  isSharedItself: number
  sharedFendles: string
  ownFendles: string
}

export function whoseNoteRead(noteId: NoteId, me: AccountId): Read<WhoseNoteRow> {
  const onFendles = (fendles: Sql, id: Sql, name: Sql) =>
    Sql`(SELECT json_group_array(${jsonObjectSql({ id, name })}) FROM shared_fendle_links l
      JOIN ${fendles} WHERE l.item_id = ?1)`
  // `ended` is the last time that this person's access ended. Only a newer access counts.
  return makeRead(
    Sql`SELECT (SELECT iif(deleted_at IS NULL, 'live', 'deleted') FROM items WHERE id = ?1) AS own,
      EXISTS (SELECT 1 FROM entities WHERE id = ?1 AND deleted_at IS NULL) AS isThing,
      ended.revision IS NOT NULL OR e.id IS NOT NULL AS hasEnded,
      e.reason AS endReason, e.owner_name AS endOwner,
      a.role, n.id IS NOT NULL AS hasCopy, n.title,
      n.created_at AS createdAt, ${personNameSql(Sql`a.owner_id`)} AS ownerName,
      EXISTS (SELECT 1 FROM share_people WHERE note_id = ?1 AND user_id = ?3) AS isSharedItself,
      ${onFendles(Sql`shared_fendle_copies f ON f.fendle_id = l.fendle_id`, Sql`f.fendle_id`, Sql`f.name`)} AS sharedFendles,
      ${onFendles(Sql`categories c ON c.id = l.fendle_id AND c.deleted_at IS NULL`, Sql`c.id`, Sql`c.name`)} AS ownFendles
    FROM (SELECT max(value ->> 'revision') AS revision FROM client_state
        WHERE name = ?2 AND json_valid(value) AND value ->> 'state' = 'revoked') ended
      LEFT JOIN shared_note_access a
        ON a.id = ?1 AND a.access_revision > ifnull(ended.revision, -1)
      LEFT JOIN shared_note_copies n ON n.id = ?1 AND n.access_revision <= a.access_revision
      LEFT JOIN ended_shares e ON e.id = ?1`,
    [noteId, noteAccessName(me, noteId), me],
  )
}

/** `isComplete`: the tables that `whoseNoteRead` reads have been downloaded. */
export function whoseNoteOf(
  [row]: readonly WhoseNoteRow[],
  { isComplete }: { isComplete: boolean },
): WhoseNote {
  if (row?.own) return { kind: 'mine', isDeleted: row.own === 'deleted' }
  if (row?.role && row.hasCopy) return sharedNoteOf(row, row.role)
  if (row?.role) return { kind: 'on_its_way' }
  if (row?.hasEnded) return { kind: 'ended', reason: row.endReason, ownerName: row.endOwner }
  if (row?.isThing) return { kind: 'saved_thing' }
  return { kind: isComplete ? 'not_here' : 'looking' }
}

function sharedNoteOf(row: WhoseNoteRow, role: MemberRole): SharedNote {
  const { title, createdAt, ownerName } = row
  const sharedFendles = new Map(
    (JSON.parse(row.sharedFendles) as NamedFendle[]).map((fendle) => [fendle.id, fendle]),
  )
  return {
    kind: 'shared',
    role,
    title,
    createdAt,
    ownerName,
    isSharedItself: row.isSharedItself === 1,
    sharedFendles: [...sharedFendles.values()],
    ownFendles: JSON.parse(row.ownFendles),
  }
}
