import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { createPacedWork, TYPING_PACE } from '@fendles/client/sync/pacedWork'
import {
  backUpEdit,
  forgetUnfinishedEdit,
  storeUnfinishedEdit,
  type UnfinishedEdit,
} from '@fendles/client/writes/unfinishedEdits'
import { appLog } from '../frame/appLog'

/** The stored copy of a field's text. It is written at intervals, so that saving the text doesn't wait for many copies. */
export function createEditCopy(client: LibraryClient) {
  let current: UnfinishedEdit | null = null
  let next = async () => {}
  const keeper = createPacedWork(
    () => next().catch((error) => appLog.warn('edit.keep', { cause: String(error) })),
    TYPING_PACE,
  )

  return {
    /** Null if the text was saved or deleted. */
    follow(edit: UnfinishedEdit | null): void {
      const before = current
      current = edit
      if (edit) {
        backUpEdit(client, edit)
        next = () => storeUnfinishedEdit(client, edit)
      } else if (before) {
        // Writes run in order, so the copy stays until the field has finished saving its text.
        next = () => forgetUnfinishedEdit(client, before)
      } else return
      keeper.ask()
    },
  }
}
