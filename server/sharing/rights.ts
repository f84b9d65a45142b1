import type { AccountId, FendleId, NoteId } from '@fendles/core/ids/recordId'
import { fendles } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import type { MemberRole, ShareTarget, SharingRole } from '@fendles/core/wire/sharing'
import { accountRows } from '../storage/accountRows'
import type { Database } from '../storage/database'
import { prepared } from '../storage/prepared'
import { SharingRefusedError } from './sharingRefusedError'

export type Rights = {
  ownerId: AccountId
  role: SharingRole
  /** The shares that give access. Empty for the owner. */
  grantIds: string[]
}

/** The account that makes a request, and the note or fendle it is about. */
export type Asker = { db: Database; account: AccountId; target: ShareTarget }

/** Only the owner may manage access. For everybody else, throws as if the note or fendle didn't exist. */
export function expectOwner({ db, account, target }: Asker) {
  const rows = accountRows(db, account)
  const { kind, id } = target
  const row = kind === 'note' ? rows.find(notes, id) : rows.find(fendles, id)
  if (!row || row.deleted_at !== null) throw new SharingRefusedError('notFound')
  return row
}

const IS_OF_FENDLE_SQL = Sql`s.target = a.id AND s.account = a.owner AND s.kind = 'fendle'`
const LETS_IN_SQL = Sql`${IS_OF_FENDLE_SQL} AND s.state = 'active'`

/**
 * Whether a share `s` lets its member's notes be on a fendle `a` of `above_fendles`. Shares that have ended count too,
 * unless the member's notes left an inner or outer fendle later. A revision is the time of a share's last change. `s` is
 * compared by its end instead, because undoing "Stop sharing" raises the revisions of shares that had ended before.
 */
export const LETS_NOTES_STAY_SQL = Sql`${IS_OF_FENDLE_SQL} AND s.notes_stay
  AND (s.state = 'active' OR NOT EXISTS (
    SELECT 1 FROM shares AS later CROSS JOIN above_fendles AS shared
      ON shared.fendle = a.fendle AND shared.owner = a.owner AND shared.id = later.target
    WHERE later.member = s.member AND later.account = s.account AND later.kind = 'fendle'
      AND NOT later.notes_stay AND later.revision > s.ended_at))`

/**
 * SQL tables that list the members of the fendles in `wanted_fendles (id)`, as
 * `fendle_people (fendle, owner, member, share, role, shared)`. Access to a fendle includes the
 * fendles inside it, so `shared` is the fendle itself or one above it.
 */
export const FENDLE_PEOPLE_SQL = Sql`
  above_fendles (fendle, owner, id, parent) AS (
    SELECT c.id, c.account, c.id, c.parent_id
      FROM wanted_fendles w CROSS JOIN categories c ON c.id = w.id AND c.deleted_at IS NULL
    UNION
    SELECT a.fendle, a.owner, c.id, c.parent_id
      FROM above_fendles a CROSS JOIN categories c ON c.account = a.owner AND c.id = a.parent
      WHERE c.deleted_at IS NULL),
  fendle_people (fendle, owner, member, share, role, shared) AS MATERIALIZED (
    SELECT a.fendle, a.owner, s.member, s.id, s.role, a.id
    FROM above_fendles a CROSS JOIN shares s ON ${LETS_IN_SQL})`

/**
 * SQL tables that list the members of some notes, as
 * `note_people (note, owner, member, share, role, fendle)`. Access comes from a share of the note
 * or of a fendle that it is on. The owner of a fendle may edit the notes that members put there;
 * `share` is then the one that gave the note's writer access to the fendle. The notes are passed as
 * a JSON array. CROSS JOIN keeps the order of the tables, because SQLite would otherwise begin with
 * the largest one.
 */
export const NOTE_PEOPLE_SQL = Sql`
  wanted_notes (id, owner) AS MATERIALIZED (
    SELECT id, account FROM items
    WHERE id IN (SELECT value FROM json_each(?)) AND deleted_at IS NULL),
  filed (note, writer, fendle, owner) AS MATERIALIZED (
    SELECT w.id, w.owner, f.category_id, (
      SELECT c.account FROM categories c WHERE c.id = f.category_id
      ORDER BY c.account <> w.owner LIMIT 1)
    FROM wanted_notes w CROSS JOIN item_categories f
      ON f.account = w.owner AND f.item_id = w.id AND f.deleted_at IS NULL),
  wanted_fendles (id) AS (SELECT DISTINCT fendle FROM filed),
  ${FENDLE_PEOPLE_SQL},
  allowed_filings (note, writer, fendle, owner, share) AS MATERIALIZED (
    SELECT note, writer, fendle, owner, NULL FROM filed WHERE owner = writer
    UNION ALL
    SELECT f.note, f.writer, f.fendle, f.owner, s.id
      FROM filed f CROSS JOIN above_fendles a ON a.fendle = f.fendle AND a.owner = f.owner
      CROSS JOIN shares s ON s.member = f.writer AND ${LETS_NOTES_STAY_SQL}
      WHERE f.owner <> f.writer),
  note_people (note, owner, member, share, role, fendle) AS (
    SELECT w.id, w.owner, s.member, s.id, s.role, NULL FROM wanted_notes w CROSS JOIN shares s
      ON s.target = w.id AND s.state = 'active' AND s.kind = 'note' AND s.account = w.owner
    UNION ALL
    SELECT p.note, p.writer, s.member, s.id, s.role, p.fendle
      FROM allowed_filings p CROSS JOIN above_fendles a ON a.fendle = p.fendle AND a.owner = p.owner
      CROSS JOIN shares s ON ${LETS_IN_SQL} WHERE s.member <> p.writer
    UNION ALL
    SELECT note, writer, owner, share, 'editor', fendle FROM allowed_filings WHERE owner <> writer)`

const NOTE_GRANTS_SQL = Sql`WITH RECURSIVE ${NOTE_PEOPLE_SQL}
  SELECT owner, share, role FROM note_people WHERE member = ?`

const SEEN_FENDLES_SQL = Sql`WITH RECURSIVE ${NOTE_PEOPLE_SQL} SELECT DISTINCT fendle FROM note_people
  WHERE member = ? AND fendle IS NOT NULL ORDER BY fendle`

/** Matches the shares of a note and of the fendles it is on, whatever their `state`. */
export const CONCERNS_NOTE_SQL = Sql`id IN (WITH RECURSIVE ${NOTE_PEOPLE_SQL}
  SELECT s.id FROM wanted_notes w CROSS JOIN shares s
    ON s.target = w.id AND s.kind = 'note' AND s.account = w.owner
  UNION SELECT s.id FROM filed f CROSS JOIN above_fendles a ON a.fendle = f.fendle AND a.owner = f.owner
    CROSS JOIN shares s ON s.target = a.id AND s.kind = 'fendle' AND s.account = a.owner)`

const FENDLE_GRANTS_SQL = Sql`WITH RECURSIVE wanted_fendles (id) AS (VALUES (?)), ${FENDLE_PEOPLE_SQL}
  SELECT owner, share, role FROM fendle_people WHERE member = ?`

export type Grant = { owner: AccountId; share: string; role: MemberRole }

/** Null without access. The owner also gets a result for a deleted note. */
export function noteRights(db: Database, account: AccountId, noteId: NoteId): Rights | null {
  const isOwn = prepared(db, Sql`SELECT 1 FROM items WHERE account = ? AND id = ?`)
  if (isOwn.get(account, noteId)) return { ownerId: account, role: 'owner', grantIds: [] }
  const grants = prepared(db, NOTE_GRANTS_SQL).all(JSON.stringify([noteId]), account)
  return rightsOf(grants as Grant[])
}

/** The fendles through which the account can see somebody else's note. */
export function fendlesOfSharedNote(db: Database, account: AccountId, noteId: NoteId): FendleId[] {
  const found = prepared(db, SEEN_FENDLES_SQL).all(JSON.stringify([noteId]), account)
  return (found as { fendle: FendleId }[]).map(({ fendle }) => fendle)
}

/** Null without access. The owner also gets a result for a deleted fendle. */
export function fendleRights(db: Database, account: AccountId, fendleId: FendleId): Rights | null {
  const isOwn = prepared(db, Sql`SELECT 1 FROM categories WHERE account = ? AND id = ?`)
  if (isOwn.get(account, fendleId)) return { ownerId: account, role: 'owner', grantIds: [] }
  return rightsOf(prepared(db, FENDLE_GRANTS_SQL).all(fendleId, account) as Grant[])
}

/** The strongest role counts. */
export function rightsOf(grants: readonly Grant[]): Rights | null {
  const [first] = grants
  if (!first) return null
  return {
    ownerId: first.owner,
    role: grants.some(({ role }) => role === 'editor') ? 'editor' : 'reader',
    grantIds: [...new Set(grants.map(({ share }) => share))].sort(),
  }
}
