import type { NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { yieldToRequests } from '../../jobs/yieldToRequests'
import type { AccountRows } from '../../storage/accountRows'
import { prepared } from '../../storage/prepared'

const NOTES_AT_ONCE = 1000

const SLICE_SQL = Sql`SELECT id, created_at AS createdAt,
    source_url IS NOT NULL AND deleted_at IS NULL AND NOT EXISTS (
      SELECT 1 FROM note_sources AS source
      WHERE source.account = items.account AND source.id = items.id AND source.deleted_at IS NULL
    ) AS isUnread
  FROM items WHERE account = ? AND (created_at, id) < (?, ?)
  ORDER BY created_at DESC, id DESC LIMIT ${NOTES_AT_ONCE}`

type Slice = { id: NoteId; createdAt: string; isUnread: 0 | 1 }[]

/** Notes whose link has never been read, newest first. */
export async function findOlderNotes({ db, account }: AccountRows): Promise<NoteId[]> {
  const found: NoteId[] = []
  let slice: Slice = []
  do {
    const { createdAt, id } = slice.at(-1) ?? AFTER_ALL
    slice = prepared(db, SLICE_SQL).all(account, createdAt, id) as Slice
    for (const { id: noteId, isUnread } of slice) if (isUnread) found.push(noteId)
    await yieldToRequests()
  } while (slice.length === NOTES_AT_ONCE)
  return found
}

/** Comes after all dates, including those of devices whose clock is ahead. */
const AFTER_ALL = { createdAt: '~', id: '' }
