import {
  type EditedField,
  removeUnfinishedEdit,
  storeUnfinishedEdit,
  type UnfinishedEdit,
} from '@fendles/client/writes/unfinishedEdits'
import { useEffect, useEffectEvent, useRef } from 'react'
import { appLog } from '../frame/appLog'
import { useClient } from './useClient'

/**
 * Stores the unsaved text of a field, in case the app closes. When the field is removed from the screen, calls
 * `leaveField` to save the text. `edit` is null while there is nothing to save.
 */
export function useUnfinishedEdit(edit: UnfinishedEdit | null, leaveField: () => void): void {
  const client = useClient()
  const storedEdit = useRef<EditedField>(null)
  const report = (error: unknown) => appLog.warn('edit.keep', { cause: String(error) })

  const text = edit?.text
  const follow = useEffectEvent(() => {
    if (edit) {
      storedEdit.current = edit
      storeUnfinishedEdit(client, edit).catch(report)
    } else if (storedEdit.current) {
      // Writes run in order, so the copy stays until the field has finished saving its text.
      client.write(removeUnfinishedEdit, storedEdit.current).catch(report)
      storedEdit.current = null
    }
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: must run again for every change of the text.
  useEffect(() => follow(), [text])

  const leave = useEffectEvent(() => {
    leaveField()
    if (storedEdit.current) client.write(removeUnfinishedEdit, storedEdit.current).catch(report)
  })
  useEffect(() => () => leave(), [])
}
