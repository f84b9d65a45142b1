import { copyFileSync, existsSync, linkSync, rmSync } from 'node:fs'
import type { AccountId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { ServerContext } from '../context'
import { repeatInBackground } from '../jobs/repeatInBackground'
import { accountRows } from '../storage/accountRows'
import { file_words } from '../storage/serverTables'
import { filePath } from './filePaths'
import { markFileArrived } from './markFileArrived'
import { stored_files } from './storedFiles'

type WaitingCopy = { account: AccountId; id: string; originalId: string | null }

/** Adds the content of copies made by `addCopy`, as soon as the server has the original's. */
export function fillCopies(context: ServerContext) {
  const { db, files, settings, wakeUps } = context
  db.exec(Sql`CREATE INDEX IF NOT EXISTS stored_files_to_fill ON stored_files (account, id)
    WHERE copy_of IS NOT NULL AND sha256 IS NULL`)
  const waiting = db.prepare(Sql`SELECT copy.account, copy.id, original.id AS originalId
    FROM stored_files AS copy LEFT JOIN stored_files AS original
      ON original.account = copy.account AND original.id = copy.copy_of
    WHERE copy.copy_of IS NOT NULL AND copy.sha256 IS NULL`)

  function fill({ account, id, originalId }: WaitingCopy): void {
    const rows = accountRows(db, account)
    const original = originalId === null ? undefined : files.find(account, originalId)
    const copy = files.find(account, id)
    if (!original || !copy) {
      // The original never arrived, and its note has been erased since.
      rows.remove(stored_files, id)
      return
    }
    const { received } = original
    const path = filePath(settings.dataFolder, account, original)
    if (!received || !existsSync(path)) return
    shareBytes(path, filePath(settings.dataFolder, account, copy))
    // Otherwise, the copy would be read again, without the person's corrections.
    const words = rows.find(file_words, original.id)
    if (words) rows.save(file_words, { ...words, id, item_id: copy.noteId })
    markFileArrived(context, account, { id, received })
    wakeUps.wake(account)
  }

  return repeatInBackground(() => {
    for (const copy of waiting.all() as WaitingCopy[]) fill(copy)
    return true
  })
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
