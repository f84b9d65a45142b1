import { isoNow } from '@fendles/core/dates/rowTime'
import { fendlePathText } from '@fendles/core/export/noteHeader'
import { newId } from '@fendles/core/ids/recordId'
import { readUploadedNote } from '@fendles/core/import/readUploadedNote'
import { Sql } from '@fendles/core/schema/sql'
import { shortenText } from '@fendles/core/values/shortenText'
import type { UploadedNote } from '@fendles/core/wire/imports'
import { yieldToRequests } from '../jobs/yieldToRequests'
import { lengthProblem } from '../notes/noteLength'
import { zoneOfPerson } from '../people/personSettings'
import { accountRows } from '../storage/accountRows'
import { type Database, transaction, withoutWaitingForDisk } from '../storage/database'
import { prepared } from '../storage/prepared'
import { import_batches, import_notes } from '../storage/serverTables'
import type { KnownCode } from './pairingCodes'
import { UploadTooLargeError } from './readUpload'
import { removeBatch } from './removeBatch'
import { removeKnownNotes } from './removeKnownNotes'
import { textKey, wordsKey } from './textKey'

const SLICE_MS = 10

/** Another upload has used the pairing code in the meantime, or the account was deleted. */
export class UploadEndedError extends Error {
  override name = 'UploadEndedError'
}

export type IncomingNotes = ReturnType<typeof openIncomingNotes>

/** Stores notes that were sent with a pairing code, until their recipient has reviewed them. */
export function openIncomingNotes(
  db: Database,
  { account, codeHash }: KnownCode,
  startedAt: string,
) {
  const rows = accountRows(db, account)
  const zone = zoneOfPerson(db, account)
  const id = newId()
  const counts = { staged: 0, duplicates: 0, skipped_empty: 0 }
  let position = 0
  let isOpen = false

  function open(): void {
    if (isOpen) return
    const batch = { id, status: 'parsing', code_hash: codeHash, created_at: startedAt }
    rows.insert(import_batches, batch)
    isOpen = true
  }

  /** Notes from different folders aren't duplicates: each trip can have its own "Packing list". */
  function isInBatch(key: string, folder: string): boolean {
    const sql = Sql`SELECT 1 FROM import_notes
      WHERE account = ? AND batch_id = ? AND text_key = ? AND folder = ?`
    return prepared(db, sql).get(account, id, key, folder) !== undefined
  }

  function addNote(uploaded: UploadedNote): void {
    const note = readUploadedNote(uploaded, { now: isoNow(), zone })
    if (!note) {
      counts.skipped_empty++
      return
    }
    const { title, content, fendles, link, isArchived, createdAt, changedAt } = note
    const problem = lengthProblem({ title: title ?? '', body: content })
    if (problem) {
      const name = shortenText(title ?? content, 60)
      throw new UploadTooLargeError(`“${name}”: ${problem}`)
    }
    const key = textKey(note)
    const folder = fendlePathText(fendles[0] ?? [])
    if (isInBatch(key, folder)) {
      counts.duplicates++
      return
    }
    counts.staged++
    position++
    rows.insert(import_notes, {
      id: newId(),
      batch_id: id,
      position,
      text_key: key,
      words_key: wordsKey(note),
      title,
      content,
      link,
      fendles,
      folder,
      is_archived: isArchived,
      made_at: createdAt,
      changed_at: changedAt,
    })
  }

  function addSome(notes: readonly UploadedNote[]): number {
    const end = performance.now() + SLICE_MS
    let added = 0
    for (const note of notes) {
      addNote(note)
      added++
      if (performance.now() > end) break
    }
    if (!rows.update(import_batches, id, counts)) throw new UploadEndedError()
    return added
  }

  return {
    async add(notes: readonly UploadedNote[]): Promise<void> {
      if (notes.length > 0) open()
      for (let added = 0; added < notes.length; ) {
        // The notes needn't be safe on the disk yet, because a power failure would end the whole upload anyway.
        added += withoutWaitingForDisk(db, () => transaction(db, () => addSome(notes.slice(added))))
        await yieldToRequests()
      }
    },

    /** Shows the notes to their recipient. If two uploads use the same code, the first one to finish wins. */
    async finish(): Promise<void> {
      if (!isOpen) return
      await removeKnownNotes(rows, id)
      transaction(db, () => {
        if (!rows.update(import_batches, id, { status: 'staged' })) throw new UploadEndedError()
        const ofCode = Sql`account = ? AND code_hash = ?`
        prepared(db, Sql`DELETE FROM pairing_codes WHERE ${ofCode}`).run(account, codeHash)
        const others = Sql`DELETE FROM import_batches WHERE ${ofCode} AND status = 'parsing'`
        prepared(db, others).run(account, codeHash)
      })
    },

    drop: (): Promise<void> => removeBatch(rows, id),
  }
}
