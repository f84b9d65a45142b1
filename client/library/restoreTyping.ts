import type { AccountId } from '@fendles/core/ids/recordId'
import type { LibraryDatabase, TypingBackup } from '../database/port'
import { parseNoteBackup, restoreNoteTyping } from '../note-text/noteTypingBackup'
import { restoreUnreadDrafts } from '../note-text/restoreDraft'
import { parseBackup } from '../writes/backUpTyping'
import { runWrite, type WriteContext } from '../writes/runWrite'
import { restoreFact } from './restoreFact'

type Options = {
  typingBackup: TypingBackup
  userId: AccountId
  onError(context: string, error: unknown): void
}

/**
 * Saves text that was typed so shortly before the app closed that only the `TypingBackup` has it, and drafts that an
 * earlier version of the app couldn't read.
 */
export async function restoreTyping(
  db: LibraryDatabase,
  { typingBackup, userId, onError }: Options,
): Promise<void> {
  const onTasksFailed = (error: unknown) => onError('making tasks', error)
  await runWrite(db, restoreUnreadDrafts, [onTasksFailed], { userId }).catch((error) =>
    onError('restoring drafts', error),
  )
  for (const [name, backup] of typingBackup.entries()) {
    try {
      const note = parseNoteBackup(name, backup)
      const restore = async (ctx: WriteContext) => {
        if (note) return restoreNoteTyping(ctx, note, onTasksFailed)
        await restoreFact(ctx, name, { typed: parseBackup(backup), onTasksFailed })
      }
      await runWrite(db, restore, [], { userId, ...(note && { now: () => note.typedAt }) })
      typingBackup.delete(name)
    } catch (error) {
      onError('restoring typed text', error)
    }
  }
}
