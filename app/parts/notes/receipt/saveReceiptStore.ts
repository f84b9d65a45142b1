import { readLibraryFact } from '@fendles/client/database/libraryFactTable'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { readOnce } from '@fendles/client/reads/makeRead'
import { savedNotesRead } from '@fendles/client/reads/notes/savedNotes'
import { changeLibraryFacts } from '@fendles/client/writes/changeLibraryFacts'
import { DAY_MS } from '@fendles/core/dates/zones'
import { type NoteId, newId } from '@fendles/core/ids/recordId'
import { saveReceiptEnd } from './saveReceipt'
import { parseSaveReceipt, type SaveReceiptRecord, savedTextHash } from './saveReceiptRecord'

/** The name under which Home's "Saved" message is stored, so that it survives a restart. */
export const SAVE_RECEIPT_FACT = 'pref_save_receipt'

/** Makes Home show a message that these notes were saved. Replaces the previous message. */
export async function publishSaveReceipt(
  client: LibraryClient,
  noteIds: [NoteId, ...NoteId[]],
  now = new Date(),
): Promise<void> {
  const notes = await readOnce(client.db, savedNotesRead(noteIds))
  const record = {
    id: newId(),
    noteIds,
    savedAt: now.toISOString(),
    textHashes: Object.fromEntries(notes.map(({ id, content }) => [id, savedTextHash(content)])),
  }
  await changeLibraryFacts(client, async (facts) => {
    const before = parseSaveReceipt(await readLibraryFact(facts, SAVE_RECEIPT_FACT))
    const next: SaveReceiptRecord = { ...record, toldBefore: before ? toldBy(before, now) : {} }
    await facts.set(SAVE_RECEIPT_FACT, JSON.stringify(next))
  })
}

/** The notes whose message the person has seen, with the time when the message disappeared. */
function toldBy(record: SaveReceiptRecord, now: Date): SaveReceiptRecord['toldBefore'] {
  const end = new Date(Math.min(saveReceiptEnd(record), now.getTime())).toISOString()
  const told = record.shownAt === undefined ? [] : record.noteIds.map((id) => [id, end] as const)
  // Home only reports what was filed in the last day, so older entries aren't needed.
  const recent = Object.entries(record.toldBefore).filter(
    ([, until]) => now.getTime() - Date.parse(until) < DAY_MS,
  )
  return Object.fromEntries([...recent, ...told])
}

/** Starts the countdown until the message disappears, unless a newer save has replaced the message. */
export function markSaveReceiptShown(
  client: LibraryClient,
  id: string,
  now: Date,
  part: 'shownAt' | 'findsShownAt' = 'shownAt',
): Promise<void> {
  return changeLibraryFacts(client, async (facts) => {
    const record = parseSaveReceipt(await readLibraryFact(facts, SAVE_RECEIPT_FACT))
    if (record?.id !== id || record[part] !== undefined) return
    const shown: SaveReceiptRecord = { ...record, [part]: now.toISOString() }
    await facts.set(SAVE_RECEIPT_FACT, JSON.stringify(shown))
  })
}
