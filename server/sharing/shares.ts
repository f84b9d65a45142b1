import type { AccountId, NoteId } from '@fendles/core/ids/recordId'
import { MAX_UNDO_OFFER_MS } from '@fendles/core/limits/limits'
import { open_invitations } from '@fendles/core/schema/sharingTables'
import { joinSql, quoteIdent, quoteText, Sql } from '@fendles/core/schema/sql'
import type { MemberRole, Share, ShareEnd, ShareTarget } from '@fendles/core/wire/sharing'
import { accountRows } from '../storage/accountRows'
import type { Database } from '../storage/database'
import { prepared } from '../storage/prepared'

/** How long the end of sharing can be undone: as long as devices offer it, and a little more for slow connections. */
export const UNDO_MS = MAX_UNDO_OFFER_MS + 6000

export type StoredShare = {
  id: string
  /** The owner of the note or fendle. */
  account: AccountId
  kind: ShareTarget['kind']
  target: ShareTarget['id']
  revision: number
  state: Share['state']
  role: MemberRole
  invited_email: string
  /** The account that accepted the invitation. */
  member: AccountId | null
  /**
   * Whether the fendle may show the member's notes. Still 1 after the member has left, unless the member took the notes
   * along or the owner stopped sharing.
   */
  notes_stay: 0 | 1
  created_at: string
  /** In milliseconds since 1970. */
  ended_at: number | null
  ending: ShareEnd | null
  /** Set when the owner stops sharing, so that this can be undone. */
  ending_id: string | null
}

export function createShareTables(db: Database): void {
  db.exec(Sql`
    CREATE TABLE IF NOT EXISTS shares (
      id TEXT PRIMARY KEY, account TEXT NOT NULL, kind TEXT NOT NULL, target TEXT NOT NULL,
      revision INTEGER NOT NULL, state TEXT NOT NULL, role TEXT NOT NULL,
      invited_email TEXT NOT NULL, member TEXT, notes_stay INTEGER NOT NULL DEFAULT 0,
      created_at TEXT NOT NULL, ended_at INTEGER, ending TEXT, ending_id TEXT
    ) STRICT;
    CREATE INDEX IF NOT EXISTS shares_of_target ON shares (target, account, state);
    CREATE INDEX IF NOT EXISTS shares_of_member ON shares (member, state);
    CREATE INDEX IF NOT EXISTS shares_of_owner ON shares (account, kind);
    CREATE INDEX IF NOT EXISTS shares_of_email ON shares (invited_email, state);
    -- To find shared rows in every account.
    CREATE INDEX IF NOT EXISTS items_of_all ON items (id);
    CREATE INDEX IF NOT EXISTS categories_of_all ON categories (id);
    CREATE INDEX IF NOT EXISTS item_categories_of_all ON item_categories (category_id, item_id);
    CREATE INDEX IF NOT EXISTS shared_note_access_of_all ON shared_note_access (id);
    CREATE INDEX IF NOT EXISTS shared_fendle_access_of_all ON shared_fendle_access (id);
    CREATE INDEX IF NOT EXISTS share_people_of_all ON share_people (fendle_id)
      WHERE fendle_id IS NOT NULL;
    CREATE TABLE IF NOT EXISTS sharing_revisions (latest INTEGER NOT NULL) STRICT;
    INSERT INTO sharing_revisions SELECT 0 WHERE NOT EXISTS (SELECT 1 FROM sharing_revisions);
    INSERT INTO open_invitations (account, id, revision)
      SELECT account, id, revision FROM shares WHERE state = 'invited' ON CONFLICT DO NOTHING`)
}

/**
 * Returns a new revision for a change to somebody's access. Devices ignore access with a lower revision than the last
 * one, so revisions must always increase, even after the server's data was restored from a backup. Therefore they are
 * based on the time.
 */
export function nextRevision(db: Database): number {
  const sql = Sql`UPDATE sharing_revisions SET latest = max(latest + 1, ?) RETURNING latest`
  return Number(prepared(db, sql).get(Date.now())?.latest)
}

/** Whether an account shares or has ever shared something, or others with it. */
export function hasSharesSql(account: Sql): Sql {
  return Sql`(EXISTS (SELECT 1 FROM shares WHERE account = ${account})
    OR EXISTS (SELECT 1 FROM shares WHERE member = ${account}))`
}

export function sharesWhere(
  db: Database,
  condition: Sql,
  ...params: (string | number)[]
): StoredShare[] {
  const sql = Sql`SELECT * FROM shares WHERE ${condition} ORDER BY created_at, id`
  return prepared(db, sql).all(...params) as StoredShare[]
}

export function saveShare(db: Database, share: StoredShare): StoredShare {
  const columns = Object.keys(share)
  const sql = Sql`INSERT OR REPLACE INTO shares (${joinSql(columns.map(quoteIdent))})
    VALUES (${joinSql(columns.map(() => Sql`?`))})`
  prepared(db, sql).run(...Object.values(share))
  const { id, account, revision, state } = share
  const rows = accountRows(db, account)
  if (state === 'invited') rows.save(open_invitations, { id, revision })
  else rows.remove(open_invitations, id)
  return share
}

export function changeShare(
  db: Database,
  share: StoredShare,
  changes: Partial<StoredShare>,
): StoredShare {
  return saveShare(db, { ...share, ...changes, revision: nextRevision(db) })
}

/** Ends the shares of deleted notes and fendles, and reopens them if the deletion is undone within `UNDO_MS`. */
export function followTargets(
  db: Database,
  { kind, ids }: { kind: ShareTarget['kind']; ids: readonly ShareTarget['id'][] },
): void {
  const table = kind === 'fendle' ? Sql`categories` : Sql`items`
  const ofThese = Sql`kind = ${quoteText(kind)} AND target IN (SELECT value FROM json_each(?))`
  const param = JSON.stringify(ids)
  const targetExists = Sql`EXISTS (SELECT 1 FROM ${table} AS t
    WHERE t.account = shares.account AND t.id = shares.target AND t.deleted_at IS NULL)`
  const open = Sql`${ofThese} AND state IN ('active', 'invited')`
  for (const share of sharesWhere(db, Sql`${open} AND NOT ${targetExists}`, param)) {
    changeShare(db, share, { state: 'removed', ending: 'deleted', ended_at: Date.now() })
  }
  const undone = Sql`${ofThese} AND ending = 'deleted' AND ended_at > ?`
  const since = Date.now() - UNDO_MS
  for (const share of sharesWhere(db, Sql`${undone} AND ${targetExists}`, param, since)) {
    reopenShare(db, share)
  }
}

/**
 * Lets `followTargets` reopen the shares of restored notes. A device that went offline sends its "Undo" later than
 * `UNDO_MS` after the deletion, so the time at which the person tapped it counts.
 */
export function acceptLateUndo(
  db: Database,
  { noteIds, undoneAt }: { noteIds: readonly NoteId[]; undoneAt: string },
): void {
  const sql = Sql`UPDATE shares SET ended_at = ? WHERE kind = 'note' AND ending = 'deleted'
    AND target IN (SELECT value FROM json_each(?)) AND ended_at > ?`
  prepared(db, sql).run(Date.now(), JSON.stringify(noteIds), Date.parse(undoneAt) - UNDO_MS)
}

export function reopenShare(db: Database, share: StoredShare): StoredShare {
  const state = share.member ? 'active' : 'invited'
  const noEnd = { ending: null, ended_at: null, ending_id: null }
  return changeShare(db, share, { state, notes_stay: share.member ? 1 : 0, ...noEnd })
}
