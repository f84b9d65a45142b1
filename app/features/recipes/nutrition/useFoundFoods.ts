import { appLog } from '@fendles/app/base/frame/appLog'
import { useClient } from '@fendles/app/base/library/useClient'
import { useOnline } from '@fendles/app/base/platform/useOnline'
import { openRecipeNetwork } from '@fendles/app/parts/recipes/service/recipeNetwork'
import { isSettled } from '@fendles/core/recipes/reader/loadRecipe'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import type { OpenedRecipe } from '../openedRecipe'

type Search = {
  /** "offline": the foods will be looked up once the device is online. */
  status: 'looking' | 'offline' | 'failed' | 'done'
  /** How many foods could be found or improved by another search. */
  improvable: number
}

/**
 * Asks the server to match the ingredients to foods, when the recipe is first opened and after it has changed.
 * Simultaneous calls share one request.
 */
export function useFoundFoods(opened: OpenedRecipe | null) {
  const client = useClient()
  const isOnline = useOnline()
  const recipe = opened?.recipe
  const [search, setSearch] = useState<Search>({ status: 'done', improvable: 0 })
  const hasTried = useRef(false)

  async function find(wanted: { force: boolean }): Promise<void> {
    if (!opened) return
    const { reader, thing } = opened
    const state = () => reader.automaticNutritionState(thing.thingId)
    const { status, improvable } = await state()
    // The last attempt may have failed because of the network, so retry once whenever the recipe is opened.
    const force = wanted.force || (status === 'failed' && !hasTried.current)
    const willSearch = force || status === 'unattempted' || status === 'running'
    if (willSearch) setSearch({ status: isOnline ? 'looking' : 'offline', improvable })
    if (!isOnline) return
    hasTried.current = true
    const request = { network: openRecipeNetwork(client), force }
    const result = await reader.estimateNutrition(thing.thingId, request)
    const after = await state()
    const hasFailed = result === 'failed'
    setSearch({ status: hasFailed ? 'failed' : 'done', improvable: after.improvable })
  }
  const fail = (error: unknown) => {
    appLog.warn('recipe.foods', { cause: String(error) })
    setSearch({ status: 'failed', improvable: 0 })
  }
  const findOnce = useEffectEvent(() => find({ force: false }).catch(fail))
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs again when the device is online
  useEffect(() => {
    // The server uses its own copy of the recipe, so wait until all changes are sent.
    if (recipe?.status === 'ready' && isSettled(recipe.state)) void findOnce()
  }, [recipe, isOnline])

  return { ...search, isOnline, findAgain: () => find({ force: true }).catch(fail) }
}
