import { phoneLocale } from '@fendles/app/base/platform/phoneLocale'
import { useRecipeUnits } from '@fendles/app/parts/recipes/shown/useRecipeUnits'
import { useEffect, useEffectEvent, useState } from 'react'
import { type EditedRecipe, editedRecipe } from './editedRecipe'
import type { EditForm } from './editForm'
import { type FormProps, RecipeForm } from './RecipeForm'
import { withTypedEdit } from './typedEdit'

type Began = { edited: EditedRecipe; hasDraft: boolean; begunWith: EditForm }

/**
 * Begins the form with the recipe as it is now, with what could not be saved the last time, and with
 * what stood in the form if the app ended meanwhile. From then on the form is the person's: news of
 * the recipe don't change it under their hands.
 */
export function EditedDraft(props: FormProps) {
  const { thing, recipe, reader } = props.opened
  const recipeId = thing.thingId
  const { units } = useRecipeUnits()
  const [began, setBegan] = useState<Began | null>(null)

  const readKept = useEffectEvent(() =>
    Promise.all([
      reader.draft(recipeId).catch(() => null),
      reader.typedEdit(recipeId).catch(() => null),
    ]),
  )
  type Kept = Awaited<ReturnType<typeof readKept>>
  const begin = useEffectEvent(([draft, typed]: Kept) => {
    const locale = phoneLocale()
    const given = { name: thing.name, draft, locale, units: units ?? 'metric' }
    const edited = editedRecipe(recipe, given)
    setBegan({ edited, hasDraft: draft !== null, begunWith: withTypedEdit(edited.form, typed) })
  })
  useEffect(() => {
    let isOpen = true
    void readKept().then((kept) => isOpen && begin(kept))
    return () => {
      isOpen = false
    }
  }, [])

  return began && <RecipeForm {...began} {...props} />
}
