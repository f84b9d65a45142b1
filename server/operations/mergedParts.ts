import { editsToRelinkFiles, hasFile } from '@fendles/core/files/fileLinks'
import { type FendleId, idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { noteFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { attachments, recordings } from '@fendles/core/schema/noteTables'
import { pairId } from '@fendles/core/schema/pairId'
import { Sql } from '@fendles/core/schema/sql'
import { merge_suggestions } from '@fendles/core/schema/suggestionTables'
import { groupBy } from '@fendles/core/values/groupBy'
import { z } from 'zod'
import { addCopy } from '../files/addCopy'
import { stored_files } from '../files/storedFiles'
import { refreshNote, writeNote } from '../notes/changeNoteText'
import type { AccountRows } from '../storage/accountRows'
import { accepted_merges, file_words } from '../storage/serverTables'
import { inboxIdOf } from './fendleDeletion'
import {
  fendlesOfNote,
  fileNote,
  raiseMembershipRevision,
  removeNoteFromFendle,
} from './noteFilings'
import type { ChangeContext } from './outcome'

type Sides = { fromId: NoteId; toId: NoteId }

const ids = z.array(z.string()).default([])
const noteIds = z.array(z.string().transform(idFrom<NoteId>)).default([])
const fendleIds = z.array(z.string().transform(idFrom<FendleId>)).default([])

/** What a note took over from another note that was merged into it. Rows are listed by id. */
const movedPartsSchema = z.object({
  files: ids,
  recordings: ids,
  subNotes: noteIds,
  fendles: fendleIds,
  /** The Inbox, if the note was taken out of it. */
  leftFendles: fendleIds,
  /** The note's earlier status, if it was reopened. */
  closedAs: z.string().nullable().default(null),
  /** Set if the note was pinned. */
  pinnedAt: z.string().nullable().default(null),
})

type MovedParts = z.infer<typeof movedPartsSchema>

const parseParts = (stored: string): MovedParts => movedPartsSchema.parse(JSON.parse(stored))

/**
 * Moves the files, recordings and sub-notes of `fromId` to `toId`, because the merge deletes
 * `fromId`. Also puts `toId` on the fendles of `fromId`, including those that the server chose: `toId` may only be in the
 * Inbox.
 */
export function moveParts(context: ChangeContext, { fromId, toId }: Sides): MovedParts {
  const { rows } = context
  const itsRows = Sql`"item_id" = ?`
  const parts = {
    files: rows.idsWhere(stored_files, itsRows, fromId),
    recordings: rows.idsWhere(recordings, Sql`${itsRows} AND "deleted_at" IS NULL`, fromId),
    subNotes: rows.idsWhere(notes, Sql`"parent_item_id" = ? AND "deleted_at" IS NULL`, fromId),
  }
  giveParts(context, parts, toId)
  return {
    ...parts,
    ...copyFilings(context, { fromId, toId }),
    ...keepInSight(context, { fromId, toId }),
  }
}

/** If one of the notes was open or pinned, the merged note is too. Otherwise, it could disappear into the archive. */
function keepInSight({ rows, now }: ChangeContext, { fromId, toId }: Sides) {
  const [from, to] = [rows.find(notes, fromId), rows.find(notes, toId)]
  if (!from || !to) return { closedAs: null, pinnedAt: null }
  const closedAs = from.status === 'open' && to.status !== 'open' ? to.status : null
  const pinnedAt = to.pinned_at === null ? from.pinned_at : null
  if (closedAs) rows.update(notes, toId, { status: 'open', updated_at: now })
  if (pinnedAt) rows.update(notes, toId, { pinned_at: pinnedAt, updated_at: now })
  return { closedAs, pinnedAt }
}

/** Archives and unpins a note again that was only reopened or pinned by a merge. */
export function undoKeepInSight({ rows, now }: ChangeContext, movedIds: string, noteId: NoteId) {
  const { closedAs, pinnedAt } = parseParts(movedIds)
  if (closedAs) rows.update(notes, noteId, { status: closedAs, updated_at: now })
  if (pinnedAt && rows.find(notes, noteId)?.pinned_at === pinnedAt) {
    rows.update(notes, noteId, { pinned_at: null, updated_at: now })
  }
}

/**
 * Gives a note its files, recordings and sub-notes back if it was merged into another note. Later merges may have moved
 * them on to a third one. They are no longer listed in any of these merges, so that undoing one leaves them here.
 */
export function takeBackParts(context: ChangeContext, noteId: NoteId): void {
  const { rows } = context
  for (const { moved_ids, accepted_at } of mergesOf(rows, noteId)) {
    const parts = parseParts(moved_ids)
    const pictures = rows
      .findAll(attachments, parts.files)
      .filter(({ display_inline }) => display_inline)
    giveParts(context, parts, noteId)
    const movedThem = Sql`"undone_at" IS NULL AND "accepted_at" >= ?`
    const merges = rows.where(accepted_merges, movedThem, accepted_at)
    const mergedInto = ({ id }: { id: string }) => rows.find(merge_suggestions, id)?.primary_item_id
    for (const [otherId, itsMerges] of groupBy(merges, mergedInto)) {
      if (otherId === undefined) continue
      // A device that is offline may have moved a picture in the other note's text, which then arrives later.
      const mayReturn = pictures.filter(({ item_id }) => item_id === otherId).map(({ id }) => id)
      const copies = [...copyFilesOfOtherNotes(context, otherId, parts.files, mayReturn)]
      const withCopies = (text: string) =>
        copies.reduce((changed, [id, copyId]) => changed.replaceAll(id, copyId), text)
      for (const merge of itsMerges) {
        rows.update(accepted_merges, merge.id, {
          moved_ids: withoutParts(merge.moved_ids, parts),
          // Otherwise, undoing the merge wouldn't find the pictures that it added to the text.
          content_before: withCopies(merge.content_before),
          content_after: withCopies(merge.content_after),
        })
      }
    }
  }
}

/**
 * Gives a note copies of those files that its text shows, or that `mayReturn` to it, although they belong to other notes.
 * Maps the ids of the files to those of the copies.
 */
export function copyFilesOfOtherNotes(
  { rows, now }: ChangeContext,
  noteId: NoteId,
  fileIds: readonly string[],
  mayReturn: readonly string[] = [],
): Map<string, string> {
  const note = fileIds.length > 0 ? refreshNote(rows, noteId, now) : undefined
  if (!note) return new Map()
  const shown = rows
    .findAll(stored_files, fileIds)
    .filter(({ item_id }) => item_id !== noteId)
    .filter(({ id }) => hasFile(note.content, id) || mayReturn.includes(id))
    .filter(({ id }) => !rows.find(attachments, id)?.deleted_at)
  const copies = new Map(shown.map(({ id }) => [id, addCopy(rows, { id, noteId })]))
  const body = editsToRelinkFiles(note.content, copies)
  if (body.length > 0)
    writeNote({ rows, now }, note, { body, writer: 'pipeline', row: { updated_at: now } })
  return copies
}

/**
 * Earlier versions left no copies: after a merged note was restored, the texts of both notes could show the same file,
 * which only belongs to one of them. Before that note is erased, the file is given to the other.
 */
export function saveSharedFiles(context: ChangeContext, noteId: NoteId): void {
  const { rows } = context
  const merges = rows.where(
    merge_suggestions,
    Sql`? IN ("primary_item_id", "candidate_item_id") AND "status" = 'accepted'`,
    noteId,
  )
  for (const { primary_item_id, candidate_item_id } of merges) {
    const otherId = primary_item_id === noteId ? candidate_item_id : primary_item_id
    const text = rows.find(notes, otherId)?.content ?? ''
    const shared = rows
      .idsWhere(stored_files, Sql`"item_id" = ?`, noteId)
      .filter((fileId) => hasFile(text, fileId))
    giveParts(context, { files: shared, recordings: [], subNotes: [] }, otherId)
  }
}

/** The sub-notes of a merged note that were deleted together with the note that had taken them over. */
export function subNotesDeletedElsewhere(rows: AccountRows, noteId: NoteId): NoteId[] {
  const movedIds = mergesOf(rows, noteId).flatMap(({ moved_ids }) => parseParts(moved_ids).subNotes)
  return rows
    .findAll(notes, movedIds)
    .filter(({ deleted_at, parent_item_id: parentId }) => {
      return deleted_at && parentId && rows.find(notes, parentId)?.deleted_at === deleted_at
    })
    .map(({ id }) => id)
}

/** The merges of this note into others, except those that were undone. */
function mergesOf(rows: AccountRows, noteId: NoteId) {
  const ofNote = Sql`"undone_at" IS NULL AND EXISTS (SELECT 1 FROM merge_suggestions AS merge
    WHERE merge.account = accepted_merges.account AND merge.id = accepted_merges.id
      AND merge.candidate_item_id = ?)`
  return rows.where(accepted_merges, ofNote, noteId)
}

/** Takes a note off the fendles that it was only put on by a merge. */
export function returnFendles(context: ChangeContext, movedIds: string, noteId: NoteId): void {
  const { fendles, leftFendles } = parseParts(movedIds)
  if (fendles.length === 0) return
  for (const id of fendles) removeNoteFromFendle(context, noteId, id)
  // Puts the note back in the Inbox, unless the person has filed it somewhere else since.
  const left = fendlesOfNote(context, noteId).length === 0 ? leftFendles : []
  for (const fendleId of left) {
    // Unlike `fileNote`, this keeps when the note was put there, and by whom.
    const filing = { deleted_at: null, updated_at: context.now }
    context.rows.update(noteFilings, pairId(noteId, fendleId), filing)
  }
  raiseMembershipRevision(context, noteId)
}

function withoutParts(stored: string, gone: MovedParts): MovedParts {
  const parts = parseParts(stored)
  return {
    ...parts,
    files: parts.files.filter((id) => !gone.files.includes(id)),
    recordings: parts.recordings.filter((id) => !gone.recordings.includes(id)),
    subNotes: parts.subNotes.filter((id) => !gone.subNotes.includes(id)),
  }
}

/** Adds a file that arrived after its note had been merged. */
export function withMovedFile(stored: string, fileId: string): MovedParts {
  const parts = parseParts(stored)
  return { ...parts, files: [...new Set([...parts.files, fileId])] }
}

function giveParts(
  { rows, now }: ChangeContext,
  { files, recordings: sounds, subNotes }: Pick<MovedParts, 'files' | 'recordings' | 'subNotes'>,
  noteId: NoteId,
): void {
  for (const id of files) {
    rows.update(stored_files, id, { item_id: noteId })
    rows.update(attachments, id, { item_id: noteId })
    rows.update(file_words, id, { item_id: noteId })
  }
  for (const id of sounds) rows.update(recordings, id, { item_id: noteId, updated_at: now })
  for (const id of subNotes) rows.update(notes, id, { parent_item_id: noteId, updated_at: now })
}

function copyFilings(context: ChangeContext, { fromId, toId }: Sides) {
  const inboxId = inboxIdOf(context.rows)
  const current = fendlesOfNote(context, toId)
  const others = fendlesOfNote(context, fromId)
  const fendles = others.filter((id) => id !== inboxId && !current.includes(id))
  if (fendles.length === 0) return { fendles, leftFendles: [] }
  const leftFendles = current.filter((id) => id === inboxId)
  for (const id of leftFendles) removeNoteFromFendle(context, toId, id)
  for (const fendleId of fendles) fileNote(context, { noteId: toId, fendleId, by: 'user' })
  raiseMembershipRevision(context, toId)
  return { fendles, leftFendles }
}
