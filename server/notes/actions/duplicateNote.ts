import { constants } from 'node:fs'
import { copyFile, mkdir, rm } from 'node:fs/promises'
import { isoNow } from '@fendles/core/dates/rowTime'
import { derivedId } from '@fendles/core/ids/derivedId'
import { type AccountId, type NoteId, newId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { attachments, recordings, thingLinks } from '@fendles/core/schema/noteTables'
import { pairId } from '@fendles/core/schema/pairId'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import type { DuplicateNoteRequest, DuplicateNoteResponse } from '@fendles/core/wire/noteActions'
import { NOT_FOUND_CODE } from '@fendles/core/wire/refusals'
import type { ServerContext } from '../../context'
import { accountFolder, filePath } from '../../files/filePaths'
import { fendlesOfNote, fileNote } from '../../operations/noteFilings'
import { createNote } from '../../operations/noteOperations'
import { type ChangeContext, Refusal } from '../../operations/outcome'
import { copyWrittenRecipes } from '../../recipes/copyWrittenRecipes'
import { neverSuggestMerge } from '../../related/suggestMerges'
import { forgetMoves } from '../../sharing/inView'
import { fendleRights, noteRights } from '../../sharing/rights'
import { type AccountRows, accountRows } from '../../storage/accountRows'
import { transaction } from '../../storage/database'
import { prepared } from '../../storage/prepared'
import { file_words } from '../../storage/serverTables'
import { type OriginalFile, originalFilesOf } from './originalFiles'

/** Leaves out the text, which comes with the request and can be as long as a book. */
type Original = Pick<StoredRow<typeof notes>, 'user_id' | 'source' | 'parent_item_id'>

type Parts = Pick<ServerContext, 'db' | 'files' | 'settings'>

/** A file of the original note, with the id and path of its copy. */
type FileCopy = OriginalFile & { id: string; copyPath: string }

/** `noteId` is the original. The device chooses the copy's `id`, so a repeated request doesn't create a second copy. */
type Copying = { noteId: NoteId; id: NoteId }

/**
 * Copies a note with its text, files and fendles. The copy mentions the same things, but has its own copies of the
 * recipes written in its text. It has no tasks, because each would appear twice in every list.
 *
 * A copy of another person's note contains only what is shared: the text and files. It isn't put on any of the
 * owner's fendles, where others might see it against the wishes of the person who copied it.
 */
export async function duplicateNote(
  parts: Parts,
  account: AccountId,
  request: DuplicateNoteRequest & { noteId: NoteId },
): Promise<DuplicateNoteResponse> {
  const { noteId, id, content, title } = request
  const rows = accountRows(parts.db, account)
  const existing = rows.find(notes, id)
  // If the person has deleted the first copy, duplicating the same note again creates a new one.
  if (existing?.deleted_at) return duplicateNote(parts, account, { ...request, id: derivedId(id) })
  if (existing) return { id, replayed: true }
  const { original, isOwn } = noteToCopy(rows, noteId)

  const copies = originalFilesOf(parts, original.user_id, noteId).map((one): FileCopy => {
    const copy = { ...one.file, id: newId() }
    const copyPath = filePath(parts.settings.dataFolder, account, copy)
    return { ...one, id: copy.id, copyPath }
  })
  let isNew = false
  try {
    // A person who copies another's note may not have a folder for files yet.
    await mkdir(accountFolder(parts.settings.dataFolder, account), { recursive: true })
    for (const { path, copyPath } of copies) {
      await copyFile(path, copyPath, constants.COPYFILE_FICLONE)
    }
    transaction(parts.db, () => {
      if (rows.find(notes, id)) return
      // Copying the files took time, and sharing may have ended since.
      noteToCopy(rows, noteId)
      const now = isoNow()
      const context = { rows, now, madeAt: now }
      createNote(context, id, {
        title,
        content: withCopiedFiles(content, copies),
        source: original.source,
        parentItemId: isOwn ? original.parent_item_id : null,
      })
      for (const copy of copies) saveFile(parts, context, { copy, noteId: id, original })
      if (isOwn) {
        copyLinks(context, { noteId, id })
        copyFilings(context, { noteId, id })
        // Everybody who sees the copy already sees the original.
        forgetMoves(parts.db)
        neverSuggestMerge(context, noteId, id)
      }
      isNew = true
    })
  } finally {
    if (!isNew) for (const { copyPath } of copies) await rm(copyPath, { force: true })
  }
  return { id, replayed: !isNew }
}

function noteToCopy(rows: AccountRows, noteId: NoteId): { original: Original; isOwn: boolean } {
  const rights = noteRights(rows.db, rows.account, noteId)
  const find = prepared(
    rows.db,
    Sql`SELECT user_id, source, parent_item_id FROM items
      WHERE account = ? AND id = ? AND deleted_at IS NULL`,
  )
  const original = rights && (find.get(rights.ownerId, noteId) as Original | undefined)
  if (original) return { original, isOwn: rights.role === 'owner' }
  throw new Refusal(NOT_FOUND_CODE, 'This note is no longer in your library.')
}

function withCopiedFiles(content: string, copies: readonly FileCopy[]): string {
  return copies.reduce((text, { file, id }) => text.replaceAll(file.id, id), content)
}

function saveFile(
  { files }: Parts,
  { rows, now }: ChangeContext,
  { copy: { file, id }, noteId, original }: { copy: FileCopy; noteId: NoteId; original: Original },
): void {
  const ownerRows = accountRows(rows.db, original.user_id)
  const announced = file.announced && { ...file.announced, id }
  files.announce(rows.account, { ...file, id, noteId, announced })
  if (file.received) files.markReceived(rows.account, id, file.received)
  const copied = { id, item_id: noteId, created_at: now }

  const attachment = ownerRows.find(attachments, file.id)
  if (attachment) {
    const display_inline = attachment.display_inline === 1
    rows.insert(attachments, { ...attachment, ...copied, display_inline })
  }
  const words = ownerRows.find(file_words, file.id)
  if (words) rows.insert(file_words, { ...words, id, item_id: noteId })
  const recording = ownerRows.find(recordings, file.id)
  if (!recording) return
  rows.insert(recordings, {
    ...recording,
    ...copied,
    note_is_draft: false,
    // The names of the speakers belong to the note's owner and aren't copied for others.
    speaker_names: ownerRows.account === rows.account ? recording.speaker_names : null,
    audio_uploaded: recording.audio_uploaded === 1,
    updated_at: now,
  })
}

function copyLinks(context: ChangeContext, { noteId, id }: Copying): void {
  const { rows, now } = context
  const copiedRecipes = copyWrittenRecipes(context, { noteId, id })
  for (const link of rows.where(thingLinks, Sql`"item_id" = ?`, noteId)) {
    const isTask = rows.find(things, link.entity_id)?.kind === 'task'
    const isFoundTask = isTask && link.created_by === 'llm' && link.line_char === null
    if (isTask ? !isFoundTask : link.deleted_at !== null) continue
    const entity_id = copiedRecipes.get(link.entity_id) ?? link.entity_id
    rows.insert(thingLinks, {
      ...link,
      id: pairId(id, entity_id),
      item_id: id,
      entity_id,
      // The original's `line_char` is the id of a character that the copy doesn't have.
      line_char: null,
      created_at: now,
      updated_at: now,
      // A deleted link prevents the server from finding the task again in the copy's text.
      deleted_at: isTask ? now : null,
    })
  }
}

function copyFilings(context: ChangeContext, { noteId, id }: Copying): void {
  const { db, account } = context.rows
  // Leaves out other people's fendles that this person may no longer edit.
  const fendleIds = fendlesOfNote(context, noteId).filter((fendleId) => {
    const role = fendleRights(db, account, fendleId)?.role
    return role === 'owner' || role === 'editor'
  })
  // Without fendles, the copy waits to be filed like every new note.
  if (fendleIds.length === 0) return
  for (const fendleId of fendleIds) fileNote(context, { noteId: id, fendleId, by: 'user' })
  // Written in one update, because each update copies the whole note, which can be as long as a book.
  const changes = { classification_status: 'corrected', updated_at: context.now }
  context.rows.countUp(notes, [id], { column: 'membership_revision', changes })
}
