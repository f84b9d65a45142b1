import { type AccountId, idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { SERVER_CLIENT_IDS } from '@fendles/core/note-document/writerIds'
import { pairId } from '@fendles/core/schema/pairId'
import { note_people_actions } from '@fendles/core/schema/sharingTables'
import { Sql } from '@fendles/core/schema/sql'
import * as Y from 'yjs'
import type { AccountRows } from '../storage/accountRows'
import { note_documents, note_writers } from '../storage/serverTables'
import { type DeviceChange, UpdateRefusedError } from './deviceUpdate'
import { cacheDocument, openDocument } from './openDocuments'

/** Takes the place of a user id in `note_writers`. */
const UNKNOWN_WRITER = 'unknown'

type Writing = {
  noteId: NoteId
  userId: AccountId
  document: Y.Doc
  change: DeviceChange
  returnsLostText: boolean | undefined
}

/**
 * Remembers who wrote in a shared note. `rows` are those of the note's owner.
 *
 * Members must write under Yjs client ids of their own. If somebody used another person's id, that person's next
 * words would get lost, because the server would think that it already has them. Only the owner's devices may send
 * text under ids that the server knows from other people. If the server has lost all text under an id, any device may
 * return it, and the id then belongs to nobody until somebody continues writing under it.
 */
export function recordWriter(
  { rows, now }: { rows: AccountRows; now: string },
  { noteId, userId, document, change: { merge, news }, returnsLostText }: Writing,
): void {
  const { before } = merge
  const after = Y.encodeStateVector(document)
  const usedIds = [...Y.decodeStateVector(after)]
    .filter(([writerId, clock]) => clock > (before.get(writerId) ?? 0))
    .map(([writerId]) => writerId)
  const id = pairId(noteId, userId)
  const earlier = rows.find(note_writers, id)
  const ownIds: number[] = JSON.parse(earlier?.writer_ids ?? '[]')
  const unclaimed = rows.find(note_writers, pairId(noteId, UNKNOWN_WRITER))
  const unclaimedIds: number[] = JSON.parse(unclaimed?.writer_ids ?? '[]')
  const allowedIds = [...ownIds, ...unclaimedIds]
  const isOwner = userId === rows.account
  if (!isOwner && usedIds.some((one) => before.has(one) && !allowedIds.includes(one))) {
    throw new UpdateRefusedError(
      'client_id_conflict',
      'This text was sent under another writer’s id.',
    )
  }
  const lostIds = returnsLostText ? usedIds.filter((one) => !before.has(one)) : []
  if (lostIds.length > 0) forgetWriters(rows, noteId, [...unclaimedIds, ...lostIds])
  const writtenIds = usedIds.filter((one) => !lostIds.includes(one))
  // What the change deleted. `news` has the new text and the deletions. `diffUpdate` leaves out the text, because `after`
  // already has it.
  const removed = Y.diffUpdate(news, after)
  rows.save(note_writers, {
    id,
    note_id: noteId,
    user_id: userId,
    writer_ids: isOwner ? [] : [...new Set([...ownIds, ...writtenIds])],
    removed: earlier ? Y.mergeUpdates([earlier.removed, removed]) : removed,
    // Until `publishWriters` has told the note's other people.
    untold_since: now,
  })
}

/**
 * Remembers that the server doesn't know who wrote under these Yjs client ids, because it has lost that. Members can
 * continue writing under them. Otherwise, what they wrote after the device that returned the text last received
 * something would be refused.
 */
export function forgetWriters(rows: AccountRows, noteId: NoteId, writerIds: number[]): void {
  rows.save(note_writers, {
    id: pairId(noteId, UNKNOWN_WRITER),
    note_id: noteId,
    user_id: idFrom(UNKNOWN_WRITER),
    writer_ids: writerIds,
    removed: Y.encodeStateAsUpdate(new Y.Doc()),
    untold_since: null,
  })
}

/** Publishes who wrote which words of a note, and what each person removed. */
export function publishWriters(rows: AccountRows, noteId: NoteId): void {
  const writers = rows
    .where(note_writers, Sql`"note_id" = ?`, noteId)
    .filter(({ user_id }) => user_id !== UNKNOWN_WRITER)
  const idsOf = (writer: (typeof writers)[number]): number[] => JSON.parse(writer.writer_ids)
  const ofMembers = new Set(writers.flatMap(idsOf))
  for (const writer of writers) {
    const { id, user_id, untold_since } = writer
    if (untold_since === null) continue
    const isOwner = user_id === rows.account
    rows.save(note_people_actions, {
      id,
      note_id: noteId,
      user_id,
      writer_ids: isOwner
        ? allWriterIds(rows, noteId).filter((one) => !ofMembers.has(one))
        : idsOf(writer),
      removed: Buffer.from(writer.removed).toString('base64'),
      changed_at: untold_since,
    })
    rows.update(note_writers, id, { untold_since: null })
  }
}

/** Includes the server's own ids, because the server writes in the owner's name. */
function allWriterIds(rows: AccountRows, noteId: NoteId): number[] {
  const stored = rows.find(note_documents, noteId)
  if (!stored) return []
  const document = openDocument(stored.state)
  const ids = [...document.store.clients.keys()]
  cacheDocument(document, stored.state)
  return [...new Set([...Object.values(SERVER_CLIENT_IDS), ...ids])]
}
