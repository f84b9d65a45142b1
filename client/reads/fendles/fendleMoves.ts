import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { LibraryReader } from '../../database/port'
import { JSON_LIST_SQL, makeRead, type Read, readOnce } from '../makeRead'

/** A change to a note's fendles, made on this device. */
export type FendleMove = {
  opId: string
  noteId: NoteId
  before: FendleId[]
  after: FendleId[]
  /**
   * "pending" waits to be sent, "sent" waits for the server's answer. "cancelled" was undone before
   * it was sent, "undone" was reversed by another move.
   */
  state: 'pending' | 'sent' | 'acknowledged' | 'failed' | 'cancelled' | 'undone'
  /** The note's current fendles, if the server refused the move because they had changed. */
  fendlesChangedTo: FendleId[] | null
  refusedCode: string | null
  lastError: string | null
  /** Whether the person has seen that it failed. */
  isSeen: boolean
  createdAt: string
}

type MoveRow = Omit<FendleMove, 'before' | 'after' | 'fendlesChangedTo' | 'isSeen'> & {
  before: string
  after: string
  fendlesChangedTo: string | null
  isSeen: number
}

// If the app can't read a queued move, `refused_writes` gets a row, but `state` doesn't change.
const SELECT_MOVES_SQL = Sql`SELECT m.op_id AS opId, m.item_id AS noteId,
    m.before_category_ids AS before, m.after_category_ids AS after,
    iif(r.op_id IS NULL, m.state, 'failed') AS state,
    m.fendles_changed_to AS fendlesChangedTo, m.refused_code AS refusedCode,
    ifnull(m.last_error, r.message) AS lastError, m.seen_at IS NOT NULL AS isSeen,
    m.created_at AS createdAt
  FROM note_fendle_moves m LEFT JOIN refused_writes r ON r.op_id = m.op_id`

function moveOf(row: MoveRow): FendleMove {
  return {
    ...row,
    before: JSON.parse(row.before),
    after: JSON.parse(row.after),
    fendlesChangedTo: row.fendlesChangedTo && JSON.parse(row.fendlesChangedTo),
    isSeen: row.isSeen === 1,
  }
}

export async function readFendleMoves(
  db: LibraryReader,
  opIds: readonly string[],
): Promise<FendleMove[]> {
  const sql = Sql`${SELECT_MOVES_SQL} WHERE m.op_id IN ${JSON_LIST_SQL}`
  return (await db.getAll<MoveRow>(sql, [JSON.stringify(opIds)])).map(moveOf)
}

/** Empty if the server has refused the move. */
export function unrefusedMoveRead(opId: string): Read<{ opId: string }> {
  return makeRead(
    Sql`SELECT op_id AS opId FROM note_fendle_moves WHERE op_id = ? AND state <> 'failed'`,
    [opId],
  )
}

type FendleMoveStatus = {
  /** The latest move that is unfinished or failed; null once the person has seen that it failed. */
  receipt: FendleMove | null
  /** Whether a move is still waiting for the server's answer. */
  unsettled: boolean
}

/** A failed move no longer matters if the person has moved the note since, here or on another device. */
const IS_OVERTAKEN_SQL = Sql`(EXISTS (SELECT 1 FROM note_fendle_moves later
    WHERE later.item_id = m.item_id AND later.op_id > m.op_id AND later.state != 'cancelled')
  OR EXISTS (SELECT 1 FROM items i WHERE i.id = m.item_id AND i.classification_status = 'corrected'
    AND i.membership_revision > m.acknowledged_revision))`

export function openFendleMovesRead(noteId: NoteId): Read<MoveRow> {
  return makeRead(
    Sql`${SELECT_MOVES_SQL} WHERE m.item_id = ?
      AND (m.state IN ('pending', 'sent') OR (m.state = 'failed' AND NOT ${IS_OVERTAKEN_SQL}))
    ORDER BY m.created_at DESC, m.op_id DESC`,
    [noteId],
  )
}

export function fendleMoveStatusOf(rows: MoveRow[]): FendleMoveStatus {
  const moves = rows.map(moveOf)
  const [newest] = moves
  return {
    receipt: newest?.isSeen === false ? newest : null,
    unsettled: moves.some(({ state }) => state !== 'failed'),
  }
}

export async function readNoteFendleMoveStatus(
  db: LibraryReader,
  noteId: NoteId,
): Promise<FendleMoveStatus> {
  return fendleMoveStatusOf(await readOnce(db, openFendleMovesRead(noteId)))
}
