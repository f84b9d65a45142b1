import type { AccountId } from '@fendles/core/ids/recordId'
import { writeClientState } from '../database/clientState'
import type { LibraryDatabase, TypingBackup } from '../database/port'
import { restoreUnfinishedNote } from '../note-text/noteDraft'
import { parseNoteBackup, restoreNoteTyping } from '../note-text/noteTypingBackup'
import { UNFINISHED_NOTE_NAME } from '../writes/notes/unfinishedNote'
import { runWrite, type WriteContext } from '../writes/runWrite'

type Options = {
  typingBackup: TypingBackup
  userId: AccountId
  onError(context: string, error: unknown): void
}

/** Saves text that was typed so shortly before the app closed that only the `TypingBackup` has it. */
export async function restoreTyping(
  db: LibraryDatabase,
  { typingBackup, userId, onError }: Options,
): Promise<void> {
  for (const [name, text] of typingBackup.entries()) {
    try {
      const note = parseNoteBackup(name, text)
      const restore = async (ctx: WriteContext) => {
        if (note) await restoreNoteTyping(ctx, note, (error) => onError('making tasks', error))
        else if (name === UNFINISHED_NOTE_NAME) await restoreUnfinishedNote(ctx, text)
        else await writeClientState(ctx.tx, name, text)
      }
      await runWrite(db, restore, [], { userId, ...(note && { now: () => note.typedAt }) })
      typingBackup.delete(name)
    } catch (error) {
      onError('restoring typed text', error)
    }
  }
}
