import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { finishEdit, forgetEdit, readUnfinishedEdits } from '@fendles/client/writes/unfinishedEdits'
import { failure } from '@fendles/core/wording/failure'
import { appLog } from '../frame/appLog'
import { succeedsOrTells } from '../frame/succeedsOrTells'
import type { UpkeepJob } from './createPhoneRuntime'

/** Saves what somebody was typing over a name when the app ended. */
export const finishEdits: UpkeepJob = (client) => {
  finishAll(client).catch((error) => appLog.warn('edit.finish', { cause: String(error) }))
  return () => {}
}

async function finishAll(client: LibraryClient): Promise<void> {
  for (const edit of await readUnfinishedEdits(client.db)) {
    // What it was typed over may have gone. The message then has the words.
    const failed = failure({ verb: 'save', object: `“${edit.text}”` })
    if (!(await succeedsOrTells(client.write(finishEdit, edit), failed))) {
      await client.write(forgetEdit, edit)
    }
  }
}
