import { existsSync } from 'node:fs'
import type { AccountId, NoteId } from '@fendles/core/ids/recordId'
import type { OriginalKind } from '@fendles/core/wire/sharedNoteDetails'
import type { Context } from 'hono'
import type { ServerContext } from '../context'
import { noteRights } from '../sharing/rights'
import { filePath } from './filePaths'
import type { StoredFile } from './storedFiles'

const BELONGS_TO = {
  attachments: 'attachment',
  recordings: 'recording',
} as const satisfies Record<OriginalKind, StoredFile['belongsTo']>

type Parts = Pick<ServerContext, 'db' | 'files' | 'settings'>

export type Original = NonNullable<ReturnType<typeof findOriginal>>

/** Finds a file of any note, with its path on the disk, if the person may open it now. */
export function findOriginal(
  { db, files, settings }: Parts,
  person: AccountId,
  { id, noteId, kind }: { id: string; noteId: NoteId; kind: OriginalKind },
) {
  const rights = noteRights(db, person, noteId)
  if (!rights) return null
  const file = files.findFor(rights.role, rights.ownerId, id)
  if (file?.noteId !== noteId || file.belongsTo !== BELONGS_TO[kind] || !file.received) return null
  const path = filePath(settings.dataFolder, rights.ownerId, file)
  return existsSync(path) ? { ...file, received: file.received, rights, kind, path } : null
}

/**
 * Finds a file that a person has copied. Until it is erased, its owner can still copy it after it was cut from its note or
 * the note was deleted. Everyone else needs access at this moment, because a device could claim anything about the past.
 */
export function findCopiedFile(parts: Parts, person: AccountId, id: string) {
  for (const noteId of parts.files.notesWith(id)) {
    const original = findOriginal(parts, person, { id, noteId, kind: 'attachments' })
    if (original?.announced) return { ...original, announced: original.announced }
  }
}

export const copiedFileGone = (c: Context) =>
  c.json({ error: 'file_gone', message: 'This file is no longer there.' }, 404)
