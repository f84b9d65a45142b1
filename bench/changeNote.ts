import type { NoteId } from '../core/ids/recordId'
import type { TestAccount } from '../server/operations/testAccount'

/** Changes a note on the server, as another device would. */
export async function changeNote(person: TestAccount, noteId: NoteId): Promise<void> {
  const payload = { pinnedAt: new Date().toISOString() }
  const [outcome] = await person.outcomes({ entity: 'item', entityId: noteId, payload })
  if (outcome !== 'applied') throw new Error(`The server didn’t apply the change: ${outcome}`)
}
