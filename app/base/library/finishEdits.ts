import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { ChangedSinceError } from '@fendles/client/writes/notes/notePageRuleError'
import {
  finishEdit,
  forgetUnfinishedEdit,
  readInterruptedEdits,
  type UnfinishedEdit,
} from '@fendles/client/writes/unfinishedEdits'
import { failure } from '@fendles/core/wording/failure'
import { appLog } from '../frame/appLog'
import { succeedsOrShowsError } from '../frame/succeedsOrShowsError'
import type { UpkeepJob } from './createPhoneRuntime'
import { refreshClient } from './refreshClient'

/** Saves names and other short texts that were being edited when the app closed. */
export const finishEdits: UpkeepJob = (client) => {
  let isOver = false
  finishAll(client, () => isOver).catch((error) =>
    appLog.warn('edit.finish', { cause: String(error) }),
  )
  return () => {
    isOver = true
  }
}

async function finishAll(client: LibraryClient, isOver: () => boolean): Promise<void> {
  const edits = await readInterruptedEdits(client.db)
  // Edits that replace no earlier text are saved immediately, before the person edits the same field again.
  await finishEach(edits.filter((edit) => !('over' in edit)))
  const replacing = edits.filter((edit) => 'over' in edit)
  if (replacing.length === 0) return
  // Download changes first, because newer text takes precedence over an unfinished edit.
  await refreshClient(client)
  await finishEach(replacing)

  async function finishEach(some: UnfinishedEdit[]): Promise<void> {
    for (const edit of some) if (!isOver()) await finishOne(client, edit)
  }
}

async function finishOne(client: LibraryClient, edit: UnfinishedEdit): Promise<void> {
  // An edit that can't be saved is discarded, so the message quotes the text that is lost.
  const failed = (error: unknown) =>
    failure({
      verb: 'save',
      object: `“${edit.text}”`,
      detail: error instanceof ChangedSinceError ? 'it has changed since' : undefined,
    })
  if (!(await succeedsOrShowsError(client.write(finishEdit, edit), failed))) {
    await forgetUnfinishedEdit(client, edit)
  }
}
