import { copyFileSync, linkSync, mkdirSync, rmSync } from 'node:fs'
import type { AccountId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { ServerContext } from '../context'
import { repeatInBackground } from '../jobs/repeatInBackground'
import { accountRows } from '../storage/accountRows'
import { file_words } from '../storage/serverTables'
import { accountFolder, filePath } from './filePaths'
import { findCopiedFile, type Original } from './findOriginal'
import { markFileArrived } from './markFileArrived'
import { type StoredFile, stored_files } from './storedFiles'

type WaitingCopy = { account: AccountId; id: string; originalId: string }

/** Adds the content of copies made by `addCopy`, as soon as the server has the original's. */
export function fillCopies(context: ServerContext) {
  const { db, files } = context
  db.exec(Sql`CREATE INDEX IF NOT EXISTS stored_files_to_fill ON stored_files (account, id)
    WHERE copy_of IS NOT NULL AND sha256 IS NULL`)
  const waiting = db.prepare(Sql`SELECT account, id, copy_of AS originalId FROM stored_files
    WHERE copy_of IS NOT NULL AND sha256 IS NULL`)
  return repeatInBackground(() => {
    for (const { account, id, originalId } of waiting.all() as WaitingCopy[]) {
      const copy = files.find(account, id)
      const original = findCopiedFile(context, account, originalId)
      if (copy && original) fillCopy(context, account, { copy, original })
      // The original never arrived, and its note has been erased since.
      else if (!files.find(account, originalId)) accountRows(db, account).remove(stored_files, id)
    }
    // The next check can wait, because an original that is still missing may take days to arrive.
    return true
  })
}

/** Gives a file the content of the file that it is a copy of. */
export function fillCopy(
  context: ServerContext,
  account: AccountId,
  { copy: { id, noteId, belongsTo }, original }: { copy: StoredFile; original: Original },
): void {
  const { db, settings, wakeUps } = context
  mkdirSync(accountFolder(settings.dataFolder, account), { recursive: true })
  shareBytes(original.path, filePath(settings.dataFolder, account, { id, belongsTo }))
  // Otherwise, the copy would be read again, without the corrections that people made.
  const words = accountRows(db, original.rights.ownerId).find(file_words, original.id)
  if (words) accountRows(db, account).save(file_words, { ...words, id, item_id: noteId })
  markFileArrived(context, account, { id, received: original.received })
  wakeUps.wake(account)
}

/** Stored files never change, so several can share their bytes on the disk. */
function shareBytes(from: string, to: string): void {
  rmSync(to, { force: true })
  try {
    linkSync(from, to)
  } catch {
    copyFileSync(from, to)
  }
}
