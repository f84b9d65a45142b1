import { join } from 'node:path'
import type { AccountId } from '@fendles/core/ids/recordId'
import { at } from '@fendles/core/values/at'
import { createFairQueue } from '../../people/createFairQueue'
import { createThreads } from '../../threads'
import type { NoteForExportThread } from './noteToExport'

// Shared by all accounts, because it limits how many exports run at once.
const inTurn = createFairQueue()
const exportApart = createThreads(join(import.meta.dirname, 'exportThread.ts'))

/** Converts a long note in a separate thread, because a megabyte of Markdown takes seconds. */
export async function exportInThread(
  account: AccountId,
  note: NoteForExportThread,
): Promise<string> {
  return at(await inTurn(account, () => exportApart<string[]>([note])), 0)
}

export type NoteWriter = (notes: readonly NoteForExportThread[]) => Promise<string[]>

/**
 * For exporting a whole library. The queue runs only one batch per key at a time, so batches alternate between two keys
 * to use two threads.
 */
export function createNoteWriter(account: AccountId): NoteWriter {
  let count = 0
  return (notes) => {
    count += 1
    return inTurn(`${account} ${count % 2}`, () => exportApart(notes))
  }
}
