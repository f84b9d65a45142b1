import { isoNow } from '@fendles/core/dates/rowTime'
import { linkForNote } from '@fendles/core/links/linkForNote'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import type { ServerContext } from '../context'
import type { Job, Jobs } from '../jobs/jobs'
import { nextTurn } from '../jobs/nextTurn'
import { mentionsInText } from '../mentions/mentionsInText'
import { fileNote } from '../operations/noteFilings'
import { insertNote } from '../operations/noteOperations'
import { positionOfNote } from '../places/placeInLink'
import { looksLikeRecipe } from '../recipes/reading/sectionOf'
import { readablePart } from '../recipes/readTextOnce'
import { type AccountRows, accountRows } from '../storage/accountRows'
import { transaction } from '../storage/database'
import { import_batches, import_notes } from '../storage/serverTables'
import { createFolderFendles, type FolderFendles } from './folderFendles'
import { removeKnownNotes, removeNotesByKey } from './removeKnownNotes'

const SLICE_MS = 15
/**
 * Larger batches take several jobs. A job is given up after two crashes of the server, which would be more likely if
 * one job imported everything.
 */
const MAX_NOTES_PER_JOB = 1000

type Context = Pick<ServerContext, 'db' | 'jobs' | 'filing'>

/**
 * Moves the notes of a batch into the library. Each note leaves the batch in the same transaction, so none is imported
 * twice, even if the server stops or the person starts the import again.
 */
export async function importNotes(
  { db, jobs, filing }: Context,
  { account, subject }: Job,
  stopped: AbortSignal,
): Promise<void> {
  const { batchId, importedEarlier } = readSubject(subject)
  const rows = accountRows(db, account)
  const batch = rows.find(import_batches, batchId)
  if (batch?.status !== 'committing') return
  // Compares the batch with the library again. Days may have passed since it arrived, and another batch may have
  // brought the same notes.
  if (importedEarlier === 0) {
    await removeKnownNotes(rows, batchId, { addsLinks: true, stopped })
  }
  let imported = 0

  const nextNote = () =>
    rows.first(import_notes, { order: Sql`"position"`, limit: 1 }, Sql`"batch_id" = ?`, batchId)[0]

  /** Returns whether there are more notes. */
  function importSome(): boolean {
    const end = performance.now() + SLICE_MS
    const importedBefore = imported
    const folders = batch?.makes_fendles ? createFolderFendles(rows, batchId) : null
    const others = rows.idsWhere(
      import_batches,
      Sql`"status" = 'committing' AND "id" <> ?`,
      batchId,
    )
    let note = nextNote()
    for (; note && performance.now() < end; note = nextNote()) {
      importNote(rows, note, folders)
      // The same note could be in another batch that is being imported at the same time.
      for (const other of others) removeNotesByKey(rows, other, [note.text_key])
      imported++
    }
    const importedInAll = rows.find(import_batches, batchId)?.imported ?? 0
    const status = note ? 'committing' : 'completed'
    rows.update(import_batches, batchId, {
      imported: importedInAll + imported - importedBefore,
      status,
    })
    return note !== undefined
  }

  while (!stopped.aborted && imported < MAX_NOTES_PER_JOB) {
    if (!transaction(db, importSome)) return filing.fileSoon(account)
    await nextTurn()
  }
  if (!stopped.aborted) addNextJob(jobs, rows, batchId)
}

/** The subject contains the number of notes imported so far, which shows later whether the job made progress. */
function addNextJob(jobs: Jobs, rows: AccountRows, batchId: string): void {
  const { imported = 0 } = rows.find(import_batches, batchId) ?? {}
  jobs.add({ kind: 'import_notes', account: rows.account, subject: `${batchId} ${imported}` })
}

function readSubject(subject: string): { batchId: string; importedEarlier: number } {
  const [batchId = '', importedEarlier = 0] = subject.split(' ')
  return { batchId, importedEarlier: Number(importedEarlier) }
}

/**
 * Called if the server kept crashing during a job. Continues with a new job if this one made progress. Otherwise the
 * import fails, and the person can try again.
 */
export function giveUpImport({ db, jobs }: Context, { account, subject }: Job): void {
  const { batchId, importedEarlier } = readSubject(subject)
  const rows = accountRows(db, account)
  const batch = rows.find(import_batches, batchId)
  if (batch?.status !== 'committing') return
  if (batch.imported > importedEarlier) addNextJob(jobs, rows, batchId)
  else rows.update(import_batches, batchId, { status: 'failed' })
}

function importNote(
  rows: AccountRows,
  note: StoredRow<typeof import_notes>,
  folders: FolderFendles | null,
): void {
  const { id, batch_id, title, content, link, made_at, changed_at } = note
  const now = isoNow()
  const context = { rows, now, madeAt: made_at }
  const filings = folders?.filingsFor(note.fendles) ?? []
  const isFiled = filings.length > 0
  const linkOfNote = linkForNote({ sourceUrl: link, content })
  const row = {
    id,
    title,
    content,
    title_source: title === null ? null : 'user',
    source: 'import',
    import_id: batch_id,
    source_url: linkOfNote,
    status: note.is_archived ? 'archived' : 'open',
    classification_status: isFiled ? 'classified' : 'pending',
    processing_step: isFiled ? 'done' : null,
    membership_revision: isFiled ? 1 : null,
    client_updated_at: changed_at,
  }
  // Notes with a link are read when the person opens them. Until then, their links aren't listed, because each is a row
  // that every device downloads, and an import can contain tens of thousands of links.
  const isToRead =
    looksLikeRecipe(readablePart(content)) ||
    positionOfNote({ title, content }, null) !== null ||
    (linkOfNote === null && mentionsInText(content, []).length > 0)
  insertNote(context, row, { isToRead })
  for (const filing of filings) fileNote(context, { noteId: id, ...filing })
  rows.remove(import_notes, id)
}
