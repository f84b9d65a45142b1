import { join } from 'node:path'
import type { AccountId } from '@fendles/core/ids/recordId'
import { at } from '@fendles/core/values/at'
import { createFairQueue } from '../../people/createFairQueue'
import { createThreads } from '../../threads'
import type { LeavingNote } from './leavingNote'

// Of the whole process, like its processors.
const inTurn = createFairQueue()
const exportApart = createThreads(join(import.meta.dirname, 'exportThread.ts'))

/** The text of a note that takes long to write: a megabyte of Markdown takes seconds. */
export async function exportedApart(account: AccountId, note: LeavingNote): Promise<string> {
  return at(await inTurn(account, () => exportApart<string[]>([note])), 0)
}

export type NoteWriter = (notes: readonly LeavingNote[]) => Promise<string[]>

/** Writes the thousands of notes of a library, some at a time. Two threads share them where they can. */
export function createNoteWriter(account: AccountId): NoteWriter {
  let count = 0
  return (notes) => {
    count += 1
    return inTurn(`${account} ${count % 2}`, () => exportApart(notes))
  }
}
