import { type FendleId, idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { attachments, recordings } from '@fendles/core/schema/noteTables'
import { Sql } from '@fendles/core/schema/sql'
import { z } from 'zod'
import { stored_files } from '../files/storedFiles'
import { file_words } from '../storage/serverTables'
import { inboxIdOf } from './fendleDeletion'
import {
  chosenFendlesOfNote,
  fendlesOfNote,
  fileNote,
  raiseMembershipRevision,
  removeNoteFromFendle,
} from './noteFilings'
import type { ChangeContext } from './outcome'

type Sides = { fromId: NoteId; toId: NoteId }

const ids = z.array(z.string()).default([])
const fendleIds = z.array(z.string().transform(idFrom<FendleId>)).default([])

/** The ids of the rows that a note took over from another note that was merged into it. */
const movedPartsSchema = z.object({
  files: ids,
  recordings: ids,
  subNotes: ids,
  fendles: fendleIds,
  /** The Inbox, if the note was taken out of it. */
  leftFendles: fendleIds,
})

type MovedParts = z.infer<typeof movedPartsSchema>

/**
 * Moves the files, recordings and sub-notes of `fromId` to `toId`, because the merge deletes
 * `fromId`. Also puts `toId` on the fendles that the person chose for `fromId`.
 */
export function moveParts(context: ChangeContext, { fromId, toId }: Sides): MovedParts {
  const { rows } = context
  const itsRows = Sql`"item_id" = ?`
  const idsOf = (found: { id: string }[]) => found.map(({ id }) => id)
  const parts = {
    files: idsOf(rows.where(stored_files, itsRows, fromId)),
    recordings: idsOf(rows.where(recordings, Sql`${itsRows} AND "deleted_at" IS NULL`, fromId)),
    subNotes: idsOf(rows.where(notes, Sql`"parent_item_id" = ? AND "deleted_at" IS NULL`, fromId)),
  }
  giveParts(context, parts, toId)
  return { ...parts, ...copyFilings(context, { fromId, toId }) }
}

export function returnParts(context: ChangeContext, stored: string, { fromId, toId }: Sides): void {
  const parts = movedPartsSchema.parse(JSON.parse(stored))
  giveParts(context, parts, fromId)
  if (parts.fendles.length === 0) return
  for (const id of parts.fendles) removeNoteFromFendle(context, toId, id)
  // Puts the note back in the Inbox, unless the person has filed it somewhere else since.
  const left = fendlesOfNote(context, toId).length === 0 ? parts.leftFendles : []
  for (const fendleId of left) fileNote(context, { noteId: toId, fendleId, by: 'user' })
  raiseMembershipRevision(context, toId)
}

export function withoutParts(stored: string, returned: string): MovedParts {
  const parts = movedPartsSchema.parse(JSON.parse(stored))
  const gone = movedPartsSchema.parse(JSON.parse(returned))
  const remaining = (kind: 'files' | 'recordings' | 'subNotes') =>
    parts[kind].filter((id) => !gone[kind].includes(id))
  return {
    ...parts,
    files: remaining('files'),
    recordings: remaining('recordings'),
    subNotes: remaining('subNotes'),
  }
}

/** Adds a file that arrived after its note had been merged. */
export function withMovedFile(stored: string, fileId: string): MovedParts {
  const parts = movedPartsSchema.parse(JSON.parse(stored))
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
  const chosen = chosenFendlesOfNote(context, fromId)
  const fendles = chosen.filter((id) => id !== inboxId && !current.includes(id))
  if (fendles.length === 0) return { fendles, leftFendles: [] }
  const leftFendles = current.filter((id) => id === inboxId)
  for (const id of leftFendles) removeNoteFromFendle(context, toId, id)
  for (const fendleId of fendles) fileNote(context, { noteId: toId, fendleId, by: 'user' })
  raiseMembershipRevision(context, toId)
  return { fendles, leftFendles }
}
