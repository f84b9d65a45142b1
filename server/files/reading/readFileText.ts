import type { AccountId } from '@fendles/core/ids/recordId'
import { attachments } from '@fendles/core/schema/noteTables'
import type { NewRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import { cutText } from '@fendles/core/values/cutText'
import type { ServerContext } from '../../context'
import type { Job, Jobs } from '../../jobs/jobs'
import { isAiAllowed } from '../../people/personSettings'
import { type AccountRows, accountRows } from '../../storage/accountRows'
import { type Database, transaction } from '../../storage/database'
import { file_words } from '../../storage/serverTables'
import { filePath } from '../filePaths'
import type { StoredFile } from '../storedFiles'
import { describePicture } from './describePicture'
import { readInSeparateProcess, UNREADABLE } from './fileReader'
import { MAX_FILE_TEXT_LENGTH } from './fileReading'

/**
 * These retries take about an hour and a half. If the AI provider is still unavailable then, pictures are saved without
 * a description.
 */
const MAX_RETRIES = 7

export async function readFileText(
  { db, files, jobs, settings, ai }: ServerContext,
  { account, subject: id, tries }: Job & { tries: number },
  stopped: AbortSignal,
): Promise<void> {
  const rows = accountRows(db, account)
  const isWanted = () => (rows.find(file_words, id)?.status ?? 'reading') === 'reading'
  const file = files.find(account, id)
  if (!file?.received || !isWanted() || !isAiAllowed(db, account)) return
  const path = filePath(settings.dataFolder, account, file)
  const stored = rows.find(file_words, id)
  const before = stored?.pages
    ? { words: stored.words, pages: JSON.parse(stored.pages) }
    : undefined
  const reading = await readInSeparateProcess(account, { path, mime: file.mime, before }, stopped)
  const isWordless = !('words' in reading) || reading.words === ''
  const picture = { ...file, path, canRetry: tries < MAX_RETRIES }
  const described = ai && isWordless ? await describePicture(ai(account), picture, stopped) : null
  transaction(db, () => {
    // Meanwhile, the person may have edited the text, or deleted the file or their account.
    const current = files.find(account, id)
    if (!current || !isWanted()) return
    const found = described ?? reading
    // If no text was found, keep the text from an earlier attempt or from the person.
    const words = ('words' in found && found.words) || stored?.words
    const hasMore = 'hasMore' in found && found.hasMore
    const status = hasMore ? 'reading' : 'read'
    if ('words' in found) {
      const problem = 'unread' in found ? found.unread : null
      saveFileText(rows, current, { ...found, status, words, problem })
    } else if (words) saveFileText(rows, current, { ...stored, status })
    else saveFileText(rows, current, { status: 'failed', problem: found.problem })
    if (hasMore) jobs.add({ kind: 'read_file', account, subject: id })
    // Recipes are only saved from the whole text, because a step can end in the middle of one.
    else jobs.add({ kind: 'read_recipes', account, subject: current.noteId })
  })
}

/** Called if the server kept crashing while it read the file. */
export function giveUpFile({ db, files }: ServerContext, { account, subject: id }: Job): void {
  const rows = accountRows(db, account)
  const file = files.find(account, id)
  if (file)
    saveFileText(rows, file, { ...rows.find(file_words, id), status: 'failed', ...UNREADABLE })
}

type TextRow = Partial<Omit<NewRow<typeof file_words>, 'id' | 'item_id'>>

export function saveFileText(
  rows: AccountRows,
  { id, noteId }: Pick<StoredFile, 'id' | 'noteId'>,
  { status = 'read', words: all = '', description = null, problem = null, pages = null }: TextRow,
): void {
  const words = cutText(all, MAX_FILE_TEXT_LENGTH)
  rows.save(file_words, { id, item_id: noteId, status, words, description, problem, pages })
  // The text is too large to sync. Updating this row makes devices request it.
  rows.update(attachments, id, { item_id: noteId })
}

/** Reads the files that were uploaded before the person allowed AI. */
export function readWaitingFiles(
  { db, jobs }: { db: Database; jobs: Jobs },
  account: AccountId,
): void {
  const waiting = db.prepare(Sql`SELECT id FROM attachments WHERE account = ? AND deleted_at IS NULL
    AND id NOT IN (SELECT id FROM file_words WHERE account = ? AND status <> 'reading')`)
  for (const { id } of waiting.all(account, account)) {
    jobs.add({ kind: 'read_file', account, subject: String(id) })
  }
}
