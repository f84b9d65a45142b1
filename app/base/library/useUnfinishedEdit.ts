import type { UnfinishedEdit } from '@fendles/client/writes/unfinishedEdits'
import { useEffect, useEffectEvent, useState } from 'react'
import { createEditCopy } from './createEditCopy'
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
