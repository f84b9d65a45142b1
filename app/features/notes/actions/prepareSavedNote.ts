import { requireSameAccount } from '@fendles/app/base/library/phoneClient'
import { syncFully } from '@fendles/app/base/library/syncFully'
import { whyNotSynced } from '@fendles/app/base/library/whyNotSynced'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { type NamedNote, namingColumnsSql } from '@fendles/client/reads/notes/noteColumns'
import { hasUnsentText } from '@fendles/client/reads/notes/unsentText'
import { files_to_send } from '@fendles/client/schema/deviceTables'
import type { NoteId } from '@fendles/core/ids/recordId'
import { quoteIdent, Sql } from '@fendles/core/schema/sql'

class NoteNotReadyError extends Error {
  override name = 'NoteNotReadyError'
}

/** `content` is the note's whole text, not only the beginning. */
export type PreparedNote = NamedNote

export type ServerWork = 'duplicating or exporting' | 'reading the recipe'

type Preparation = {
  noteId: NoteId
  /** Saves what the person has just typed. */
  flush(): Promise<void>
  /** Null if the action runs on this device alone. Otherwise the note is sent to the server first. */
  serverWork: ServerWork | null
}

export async function prepareSavedNote(
  client: LibraryClient,
  { noteId, flush, serverWork }: Preparation,
): Promise<PreparedNote> {
  await flush()
  requireSameAccount(client)
  if (serverWork) await bringToServer(client, noteId, serverWork)
  const note = await client.db.get<PreparedNote>(
    Sql`SELECT ${namingColumnsSql(Sql`i`, null)} FROM items i WHERE i.id = ? AND i.deleted_at IS NULL`,
    [noteId],
  )
  if (note) return note
  throw new NoteNotReadyError('That saved note is no longer available.')
}

async function bringToServer(
  client: LibraryClient,
  noteId: NoteId,
  work: ServerWork,
): Promise<void> {
  const { kind } = await syncFully(client)
  requireSameAccount(client)
  if (kind === 'offline') {
    throw new NoteNotReadyError(
      'This action needs a connection and the latest saved note. Try again when syncing finishes.',
    )
  }
  if (kind !== 'updated') {
    throw new NoteNotReadyError(`This action needs the latest saved note. ${whyNotSynced(kind)}`)
  }
  if (await hasUnsentText(client.db, [noteId])) {
    throw new NoteNotReadyError(
      'This action needs the latest saved note, but the server did not accept its text.',
    )
  }
  const unsentFile = Sql`SELECT 1 FROM ${quoteIdent(files_to_send.name)} WHERE item_id = ?`
  if (await client.db.get(unsentFile, [noteId])) {
    throw new NoteNotReadyError(
      `Some original files are still waiting to upload. Finish their uploads before ${work}.`,
    )
  }
}
