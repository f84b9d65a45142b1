import { KeptPrivateError } from '@fendles/app/base/frame/KeptPrivateError'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { readFiling } from '@fendles/client/reads/sharing/libraryChanges'
import { dismissRefusals } from '@fendles/client/upload/dismissRefusals'
import { readRefusedFiling } from '@fendles/client/upload/refusedFiling'
import { changeNoteFendles } from '@fendles/client/writes/notes/fileNotes'
import { confirmSharing } from './confirmSharing'

/**
 * Puts a note on a fendle after the person has confirmed who will see it. The server refused at first, because more
 * people can see the fendle than the person knew.
 */
export async function fileRefusedNote(client: LibraryClient, opId: string): Promise<void> {
  const filing = await readRefusedFiling(client.db, opId)
  if (!filing) return
  const { noteId, added, removed } = filing
  const leaving = removed.map((fendleId) => ({ fendleId, onlyHere: true }))
  const change = await readFiling(client.db, { noteIds: [noteId], added, leaving })
  try {
    await confirmSharing(client, { change, confirm: 'Show' })
  } catch (error) {
    if (error instanceof KeptPrivateError) return
    throw error
  }
  await client.write(changeNoteFendles, { noteId, added, removed })
  await client.write(dismissRefusals, [opId])
}
