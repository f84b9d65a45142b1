import { appLog } from '@fendles/app/base/frame/appLog'
import { useEffect, useEffectEvent } from 'react'
import type { OpenedRecipe } from '../openedRecipe'
import { type EditForm, isChanged } from './editForm'
import { serializeFormChanges } from './formChanges'

type Typing = { opened: OpenedRecipe; isOpen: boolean; initialForm: EditForm; form: EditForm }

/** Stores what the person types, in case the app is closed before the recipe is saved. */
export function useStoreFormChanges({ opened, isOpen, initialForm, form }: Typing): void {
  const { reader, thing } = opened
  const store = useEffectEvent(() => {
    const typed = isChanged(initialForm, form) ? serializeFormChanges(initialForm, form) : null
    reader
      .saveFormChanges(thing.thingId, typed)
      .catch((error) => appLog.warn('recipe.keep_edit', { cause: String(error) }))
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: each change is stored
  useEffect(() => {
    if (isOpen) store()
  }, [form, isOpen])
}
