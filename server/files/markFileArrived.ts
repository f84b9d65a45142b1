import { isoNow } from '@fendles/core/dates/rowTime'
import type { AccountId } from '@fendles/core/ids/recordId'
import { attachments, recordings } from '@fendles/core/schema/noteTables'
import type { ServerContext } from '../context'
import { accountRows } from '../storage/accountRows'
import { transaction } from '../storage/database'
import type { Received } from './receiveBytes'
import type { StoredFile } from './storedFiles'

/** False if the file is no longer wanted, for example because the account was deleted in the meantime. */
export function markFileArrived(
  { db, files, jobs }: ServerContext,
  account: AccountId,
  { id, received }: Pick<StoredFile, 'id'> & { received: Received },
): boolean {
  return transaction(db, () => {
    if (!files.markReceived(account, id, received)) return false
    const rows = accountRows(db, account)
    const file = files.find(account, id)
    if (!file) return false
    const { announced, noteId, createdAt } = file
    const isRecording = !announced
    if (isRecording) {
      rows.update(recordings, id, { audio_uploaded: true, updated_at: isoNow() })
      jobs.add({ kind: 'transcribe', account, subject: id })
      return true
    }
    rows.save(attachments, {
      id,
      item_id: noteId,
      kind: announced.kind,
      mime: file.mime,
      filename: announced.filename ?? null,
      byte_size: received.byteSize,
      width: announced.width ?? null,
      height: announced.height ?? null,
      duration_sec: announced.durationSec ?? null,
      display_inline: announced.inline,
      created_at: createdAt,
    })
    jobs.add({ kind: 'read_file', account, subject: id })
    // Read the note too, because its cards show links and contacts from QR codes in pictures.
    if (announced.findings?.length) jobs.add({ kind: 'read_note', account, subject: noteId })
    return true
  })
}
