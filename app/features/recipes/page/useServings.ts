import { succeedsOrShowsError } from '@fendles/app/base/frame/succeedsOrShowsError'
import { useClient } from '@fendles/app/base/library/useClient'
import { saveServings } from '@fendles/app/parts/recipes/saveServings'
import { createSerialQueue } from '@fendles/core/values/createSerialQueue'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import type { OpenedRecipe } from '../openedRecipe'
import { whyNotSaved } from '../whyNotSaved'

/** Taps within this time are saved as one change. */
const SAVE_DELAY_MS = 500

type Chosen = {
  servings: number
  /** The `selection` record's revision after these servings were saved. Null until then. */
  savedAs: number | null
}

/** `chosen` is the number of servings that the person just chose, until it is saved. Otherwise null. */
export function useServings(opened: OpenedRecipe | null) {
  const client = useClient()
  const [chosen, setChosen] = useState<Chosen | null>(null)
  const [inTurn] = useState(createSerialQueue)
  const waiting = useRef<{ timer: ReturnType<typeof setTimeout>; save(): void }>(undefined)

  const saveNow = () => {
    clearTimeout(waiting.current?.timer)
    waiting.current?.save()
    waiting.current = undefined
  }
  // Also save the choice if the person leaves the page immediately.
  const leave = useEffectEvent(saveNow)
  useEffect(() => () => leave(), [])

  function change(servings: number): void {
    if (!opened) return
    setChosen({ servings, savedAs: null })
    clearTimeout(waiting.current?.timer)
    const save = () => void inTurn(() => saveChoice(opened, servings))
    waiting.current = { timer: setTimeout(saveNow, SAVE_DELAY_MS), save }
  }

  async function saveChoice({ thing, reader }: OpenedRecipe, servings: number): Promise<void> {
    const saving = saveServings(client, { recipeId: thing.thingId, reader, servings })
    const isSaved = await succeedsOrShowsError(saving, whyNotSaved)
    const next = isSaved ? { servings, savedAs: await saving } : null
    // Don't overwrite a newer choice, which is saved separately.
    setChosen((current) => (current?.servings === servings ? next : current))
  }

  const revision = opened?.recipe.selectionRow?.revision ?? 0
  const isSaved = chosen !== null && chosen.savedAs !== null && revision >= chosen.savedAs
  // The recipe now has the chosen servings. Clear `chosen`, because it would hide later changes.
  if (isSaved) setChosen(null)
  /** Resolves when the chosen servings are saved, or when saving them has failed. */
  const settle = async () => {
    saveNow()
    await inTurn(async () => {})
  }
  return { chosen: chosen?.servings ?? null, change, settle }
}
