import { appLog } from '@fendles/app/base/frame/appLog'
import { useEffect, useEffectEvent } from 'react'
import type { OpenedRecipe } from '../openedRecipe'
import { type EditForm, isChanged } from './editForm'
import { typedInto } from './typedEdit'

const QUIET_MS = 300

type Typing = { opened: OpenedRecipe; isOpen: boolean; began: EditForm; form: EditForm }

/** A whole recipe may be typed in here, and a phone may end the app while the person looks elsewhere. */
export function useKeptTyping({ opened, isOpen, began, form }: Typing): void {
  const { reader, thing } = opened
  const keep = useEffectEvent(() => {
    const typed = isChanged(began, form) ? typedInto(began, form) : null
    reader
      .keepTypedEdit(thing.thingId, typed)
      .catch((error) => appLog.warn('recipe.keep_edit', { cause: String(error) }))
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: each change is kept
  useEffect(() => {
    if (!isOpen) return
    const waiting = setTimeout(() => keep(), QUIET_MS)
    return () => clearTimeout(waiting)
  }, [form, isOpen])
}
