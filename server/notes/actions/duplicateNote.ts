import { constants } from 'node:fs'
import { copyFile, rm } from 'node:fs/promises'
import { isoNow } from '@fendles/core/dates/rowTime'
import { type AccountId, type NoteId, newId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { attachments, recordings, thingLinks } from '@fendles/core/schema/noteTables'
import { pairId } from '@fendles/core/schema/pairId'
import { things } from '@fendles/core/schema/things'
import type { DuplicateNoteRequest, DuplicateNoteResponse } from '@fendles/core/wire/noteActions'
import { NOT_FOUND_CODE } from '@fendles/core/wire/refusals'
import type { ServerContext } from '../../context'
import { filePath } from '../../files/filePaths'
import { fendlesOfNote, fileNote, raiseMembershipRevision } from '../../operations/noteFilings'
import { createNote } from '../../operations/noteOperations'
import { type ChangeContext, Refusal } from '../../operations/outcome'
import { neverSuggestMerge } from '../../related/suggestMerges'
import { accountRows } from '../../storage/accountRows'
import { transaction } from '../../storage/database'
import { file_words } from '../../storage/serverTables'
import { type OriginalFile, originalFilesOf } from './originalFiles'

type Parts = Pick<ServerContext, 'db' | 'files' | 'settings'>

/** A file of the note, with the id and the place of its copy. */
type FileCopy = OriginalFile & { id: string; copyPath: string }

/** The copy's id is that of the request, so that asking twice can't make two. */
type Copying = { noteId: NoteId; id: NoteId }

/**
 * Makes a note with the same words, files and fendles. It mentions the same things, but has no
 * tasks: the person would find each of them twice in every list.
 */
export async function duplicateNote(
  parts: Parts,
  account: AccountId,
  { noteId, id, content, title }: DuplicateNoteRequest & { noteId: NoteId },
): Promise<DuplicateNoteResponse> {
  const rows = accountRows(parts.db, account)
  if (rows.find(notes, id)) return { id, replayed: true }
  const original = rows.find(notes, noteId)
  if (original?.deleted_at !== null) {
    throw new Refusal(NOT_FOUND_CODE, 'This note is no longer in your library.')
  }

  const copies = originalFilesOf(parts, account, noteId).map((one): FileCopy => {
    const copy = { ...one.file, id: newId() }
    const copyPath = filePath(parts.settings.dataFolder, account, copy)
    return { ...one, id: copy.id, copyPath }
  })
  let isNew = false
  try {
    for (const { path, copyPath } of copies) {
      await copyFile(path, copyPath, constants.COPYFILE_FICLONE)
    }
    transaction(parts.db, () => {
      if (rows.find(notes, id)) return
      const now = isoNow()
      const context = { rows, now, madeAt: now }
      createNote(context, id, {
        title,
        content: withCopiedFiles(content, copies),
        source: original.source,
        parentItemId: original.parent_item_id,
      })
      for (const copy of copies) saveFile(parts, context, { copy, noteId: id })
      copyLinks(context, { noteId, id })
      copyFilings(context, { noteId, id })
      neverSuggestMerge(context, noteId, id)
      isNew = true
    })
  } finally {
    if (!isNew) for (const { copyPath } of copies) await rm(copyPath, { force: true })
  }
  return { id, replayed: !isNew }
}

function withCopiedFiles(content: string, copies: readonly FileCopy[]): string {
  return copies.reduce((text, { file, id }) => text.replaceAll(file.id, id), content)
}

function saveFile(
  { files }: Parts,
  { rows, now }: ChangeContext,
  { copy: { file, id }, noteId }: { copy: FileCopy; noteId: NoteId },
): void {
  const announced = file.announced && { ...file.announced, id }
  files.announce(rows.account, { ...file, id, noteId, announced })
  if (file.received) files.received(rows.account, id, file.received)
  const own = { id, item_id: noteId, created_at: now }

  const attachment = rows.find(attachments, file.id)
  if (attachment) {
    const display_inline = attachment.display_inline === 1
    rows.insert(attachments, { ...attachment, ...own, display_inline })
  }
  const words = rows.find(file_words, file.id)
  if (words) rows.insert(file_words, { ...words, id, item_id: noteId })
  const recording = rows.find(recordings, file.id)
  if (!recording) return
  rows.insert(recordings, {
    ...recording,
    ...own,
    note_is_draft: false,
    audio_uploaded: recording.audio_uploaded === 1,
    updated_at: now,
  })
}

function copyLinks({ rows, now }: ChangeContext, { noteId, id }: Copying): void {
  for (const link of rows.where(thingLinks, '"item_id" = ? AND "deleted_at" IS NULL', noteId)) {
    if (rows.find(things, link.entity_id)?.kind === 'task') continue
    rows.insert(thingLinks, {
      ...link,
      id: pairId(id, link.entity_id),
      item_id: id,
      // The document of the copy counts its characters anew.
      line_char: null,
      created_at: now,
      updated_at: now,
    })
  }
}

function copyFilings(context: ChangeContext, { noteId, id }: Copying): void {
  const fendleIds = fendlesOfNote(context, noteId)
  // Without any, the copy waits to be filed like every new note.
  if (fendleIds.length === 0) return
  for (const fendleId of fendleIds) fileNote(context, { noteId: id, fendleId, by: 'user' })
  raiseMembershipRevision(context, id)
  context.rows.update(notes, id, { classification_status: 'corrected' })
}
