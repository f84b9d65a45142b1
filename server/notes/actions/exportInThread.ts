import { join } from 'node:path'
import type { AccountId } from '@fendles/core/ids/recordId'
import { at } from '@fendles/core/values/at'
import { createFairQueue } from '../../people/createFairQueue'
import { createThreads } from '../../threads'
import type { NoteForExportThread } from './noteToExport'

// One queue for all accounts, because it limits how many exports run at once.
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
 * For the thousands of notes of a library. Batches alternate between two queues, so that two threads can work at once.
 */
export function createNoteWriter(account: AccountId): NoteWriter {
  let count = 0
  return (notes) => {
    count += 1
    return inTurn(`${account} ${count % 2}`, () => exportApart(notes))
  }
}
