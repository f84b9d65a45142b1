import { idFrom, type NoteId, newId } from '@fendles/core/ids/recordId'
import { mergeUpdates } from '@fendles/core/note-document/mergeUpdates'
import { missingUpdate } from '@fendles/core/note-document/missingUpdate'
import { shared_note_access } from '@fendles/core/schema/sharingTables'
import { Sql } from '@fendles/core/schema/sql'
import { base64OfBytes, bytesOfBase64 } from '@fendles/core/values/base64'
import { readLibraryFactsWithPrefix, writeLibraryFact } from '../database/libraryFactTable'
import { readOnce } from '../reads/makeRead'
import { LOST_TEXT_PREFIX, lostTextName } from '../schema/lostTextName'
import type { LibrarySession, LibraryWorker } from '../sync/libraryWorker'
import { createPacedWork } from '../sync/pacedWork'
import { documentOf, readStoredDocument } from '../writes/note-document/storedDocument'
import type { WriteContext } from '../writes/runWrite'
import { exchangeText } from './exchangeText'
import { keptTextsOf, keptTextsRead } from './keptText'
import { createNoteTextApi } from './noteTextApi'

// If the server was restored from a backup, it may have lost what people wrote in other people's notes while the owners'
// devices were off. So the members' devices give back the text of these notes.

const PACE = { restMs: 250, retryFirstMs: 1000, retryMaxMs: 30_000 }

/**
 * Sets aside the text of all shared notes, except those that the server still has as they are here. Call this before
 * anything is downloaded, because downloads replace the text, or remove notes that the server has lost.
 */
export async function setSharedTextsAside(ctx: WriteContext, lostAfter: number): Promise<void> {
  const editable = await ctx.tx.getAll<{ noteId: NoteId }>(
    Sql`SELECT note_id AS noteId FROM shared_note_access WHERE role = 'editor' AND note_id NOT IN (
      SELECT row_id FROM ps_oplog WHERE row_type = 'note_doc_downloads' AND op_id <= ?
      EXCEPT SELECT item_id FROM note_text_docs)`,
    [lostAfter],
  )
  for (const { noteId } of editable) {
    const { confirmed } = await readStoredDocument(ctx.tx, noteId)
    if (confirmed.length === 0) continue
    await writeLibraryFact(ctx.tx, lostTextName(noteId), base64OfBytes(mergeUpdates(confirmed)))
  }
}

/** Sends the texts that were set aside. The server only adds what it lacks. */
export function createLostTextSender(session: LibrarySession): LibraryWorker & { ask(): void } {
  const { userId, db, network, signal } = session
  const api = createNoteTextApi(session.api, signal)
  const deviceId = newId()
  const sender = createPacedWork(sendAll, PACE)
  let unsubscribe = () => {}

  async function sendAll(): Promise<void> {
    if (!network.isOnline()) return
    const editable = await db.getAll<{ id: NoteId }>(
      Sql`SELECT id FROM shared_note_access WHERE role = 'editor'`,
    )
    const editableIds = new Set(editable.map(({ id }) => id))
    for (const [name, text] of await readLibraryFactsWithPrefix(db, LOST_TEXT_PREFIX)) {
      const noteId = idFrom<NoteId>(name.slice(LOST_TEXT_PREFIX.length))
      if (!editableIds.has(noteId)) continue
      // What the person hadn't sent yet was kept when the note disappeared.
      const kept = keptTextsOf(await readOnce(db, keptTextsRead(userId, noteId)))
      const updates = [text, ...kept.flatMap(({ update }) => update ?? [])]
      const document = documentOf(updates.map(bytesOfBase64))
      const texts = { document, confirmed: document, updates: [] }
      const outcome = await exchangeText({ noteId, api, deviceId, ...texts })
      const isSaved = outcome.kind === 'ok' && missingUpdate(document, outcome) === null
      document.destroy()
      // The owner's devices haven't given the note back yet, or the owner has to share it again.
      if (!isSaved) continue
      const saved = [name, ...kept.filter(({ update }) => update).map((one) => one.name)]
      await db.writeTransaction(async (tx) => {
        for (const fact of saved) await writeLibraryFact(tx, fact, null)
      })
    }
  }

  return {
    ask: sender.ask,
    start() {
      unsubscribe = db.onChange([shared_note_access.name], sender.ask)
    },
    async stop() {
      unsubscribe()
      await sender.stop()
    },
  }
}
