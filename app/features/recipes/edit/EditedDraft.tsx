import type { RecipeDraft } from '@fendles/core/recipes/reader/drafts'
import { useEffect, useEffectEvent, useState } from 'react'
import { phoneLocale } from '../../../base/platform/phoneLocale'
import { type EditedRecipe, editedRecipe } from './editedRecipe'
import { type FormProps, RecipeForm } from './RecipeForm'

/**
 * Begins the form with the recipe as it is now, and with what could not be saved the last time. From
 * then on the form is the person's: news of the recipe don't change it under their hands.
 */
export function EditedDraft(props: FormProps) {
  const { thing, noteId, recipe, reader } = props.opened
  const recipeId = thing.thingId
  const [began, setBegan] = useState<{ edited: EditedRecipe; hasDraft: boolean } | null>(null)

  const begin = useEffectEvent((draft: RecipeDraft | null) => {
    const given = { recipeId, name: thing.name, noteId, draft, locale: phoneLocale() }
    setBegan({ edited: editedRecipe(recipe, given), hasDraft: draft !== null })
  })
  const readDraft = useEffectEvent(() => reader.draft(recipeId))
  useEffect(() => {
    let isOpen = true
    void readDraft()
      .catch(() => null)
      .then((draft) => isOpen && begin(draft))
    return () => {
      isOpen = false
    }
  }, [])

  return began && <RecipeForm {...began} {...props} />
}
