import {
  type EditedField,
  forgetEdit,
  keepEdit,
  type UnfinishedEdit,
} from '@fendles/client/writes/unfinishedEdits'
import { useEffect, useEffectEvent, useRef } from 'react'
import { appLog } from '../frame/appLog'
import { useClient } from './useClient'

/**
 * For a field that saves its words when the person leaves it. Until then the phone keeps them, in case
 * that the app ends, and when the screen goes, the field is left. `edit`: null while there is nothing to save.
 */
export function useUnfinishedEdit(edit: UnfinishedEdit | null, leaveField: () => void): void {
  const client = useClient()
  const kept = useRef<EditedField>(null)
  const report = (error: unknown) => appLog.warn('edit.keep', { cause: String(error) })

  const text = edit?.text
  const follow = useEffectEvent(() => {
    if (edit) {
      kept.current = edit
      client.write(keepEdit, edit).catch(report)
    } else if (kept.current) {
      // Behind the write that saves the words.
      client.write(forgetEdit, kept.current).catch(report)
      kept.current = null
    }
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: each letter is kept
  useEffect(() => follow(), [text])

  const leave = useEffectEvent(() => {
    leaveField()
    if (kept.current) client.write(forgetEdit, kept.current).catch(report)
  })
  useEffect(() => () => leave(), [])
}
