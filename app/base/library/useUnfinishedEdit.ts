import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { createPacedWork, TYPING_PACE } from '@fendles/client/sync/pacedWork'
import {
  backUpEdit,
  forgetUnfinishedEdit,
  storeUnfinishedEdit,
  type UnfinishedEdit,
} from '@fendles/client/writes/unfinishedEdits'
import { useEffect, useEffectEvent, useState } from 'react'
import { appLog } from '../frame/appLog'
import { useClient } from './useClient'

/**
 * Stores the unsaved text of a field, in case the app closes. When the field is removed from the screen, calls
 * `leaveField` to save the text. `edit` is null while there is nothing to save.
 */
export function useUnfinishedEdit(edit: UnfinishedEdit | null, leaveField: () => void): void {
  const client = useClient()
  const [copy] = useState(() => createEditCopy(client))

  const text = edit?.text
  const follow = useEffectEvent(() => copy.follow(edit))
  // biome-ignore lint/correctness/useExhaustiveDependencies: must run again for every change of the text.
  useEffect(() => follow(), [text])

  const leave = useEffectEvent(() => {
    leaveField()
    copy.follow(null)
  })
  useEffect(() => () => leave(), [])
}

/** The stored copy of a field's text. It is written at intervals, so that saving the text doesn't wait for many copies. */
function createEditCopy(client: LibraryClient) {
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
