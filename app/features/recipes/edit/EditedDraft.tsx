import { phoneLocale } from '@fendles/app/base/platform/phoneLocale'
import { useRecipeUnits } from '@fendles/app/parts/recipes/shown/useRecipeUnits'
import { useEffect, useEffectEvent, useState } from 'react'
import { type EditedRecipe, editedRecipe } from './editedRecipe'
import type { EditForm } from './editForm'
import { applyFormChanges } from './formChanges'
import { type FormProps, RecipeForm } from './RecipeForm'

type Loaded = { edited: EditedRecipe; hasDraft: boolean; restoredForm: EditForm }

/**
 * Fills the form with the current recipe and the person's unsaved changes. After that, changes from
 * other devices don't affect the open form.
 */
export function EditedDraft(props: FormProps) {
  const { thing, recipe, reader } = props.opened
  const recipeId = thing.thingId
  const { units } = useRecipeUnits()
  const [loaded, setLoaded] = useState<Loaded | null>(null)

  const readStored = useEffectEvent(() =>
    Promise.all([
      reader.draft(recipeId).catch(() => null),
      reader.readFormChanges(recipeId).catch(() => null),
    ]),
  )
  type Stored = Awaited<ReturnType<typeof readStored>>
  const load = useEffectEvent(([draft, typed]: Stored) => {
    const locale = phoneLocale()
    const given = { name: thing.name, draft, locale, units: units ?? 'metric' }
    const edited = editedRecipe(recipe, given)
    setLoaded({
      edited,
      hasDraft: draft !== null,
      restoredForm: applyFormChanges(edited.form, typed),
    })
  })
  useEffect(() => {
    let isOpen = true
    void readStored().then((stored) => isOpen && load(stored))
    return () => {
      isOpen = false
    }
  }, [])

  return loaded && <RecipeForm {...loaded} {...props} />
}
