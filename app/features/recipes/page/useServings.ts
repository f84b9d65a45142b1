import { succeedsOrTells } from '@fendles/app/base/frame/succeedsOrTells'
import { useClient } from '@fendles/app/base/library/useClient'
import { RECIPE_WORDING } from '@fendles/app/parts/recipes/recipeWording'
import { RecipeRuleError } from '@fendles/core/recipes/records/recipeRuleError'
import { createTurns } from '@fendles/core/values/createTurns'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import type { OpenedRecipe } from '../openedRecipe'
import { saveServings } from './saveServings'

/** Quick taps are one change. */
const QUIET_MS = 500

type Chosen = {
  servings: number
  /** Null while it isn't saved; then the revision of the selection that has it. */
  savedAs: number | null
}

/** The servings that the person just chose, for as long as the library doesn't have them; null otherwise. */
export function useServings(opened: OpenedRecipe | null) {
  const client = useClient()
  const [chosen, setChosen] = useState<Chosen | null>(null)
  const [inTurn] = useState(createTurns)
  const waiting = useRef<{ timer: ReturnType<typeof setTimeout>; save(): void }>(undefined)

  const saveNow = () => {
    clearTimeout(waiting.current?.timer)
    waiting.current?.save()
    waiting.current = undefined
  }
  // Who leaves the page at once has chosen all the same.
  const leave = useEffectEvent(saveNow)
  useEffect(() => () => leave(), [])

  function change(servings: number): void {
    if (!opened) return
    setChosen({ servings, savedAs: null })
    clearTimeout(waiting.current?.timer)
    const save = () => void inTurn(() => keep(opened, servings))
    waiting.current = { timer: setTimeout(saveNow, QUIET_MS), save }
  }

  async function keep(recipe: OpenedRecipe, servings: number): Promise<void> {
    const saving = saveServings(client, recipe, servings)
    const isSaved = await succeedsOrTells(saving, whyNotKept)
    const next = isSaved ? { servings, savedAs: await saving } : null
    // Another choice may have come meanwhile, which waits for its own turn.
    setChosen((now) => (now?.servings === servings ? next : now))
  }

  const revision = opened?.recipe.selectionRow?.revision ?? 0
  const isSaved = chosen !== null && chosen.savedAs !== null && revision >= chosen.savedAs
  // The server may still refuse it, which lowers the revision again.
  if (isSaved) setChosen(null)
  /** Until what was chosen is saved. */
  const settle = async () => {
    saveNow()
    await inTurn(async () => {})
  }
  return { chosen: chosen?.servings ?? null, change, settle }
}

function whyNotKept(error: unknown): string {
  return error instanceof RecipeRuleError ? error.message : RECIPE_WORDING.saveFailed
}
