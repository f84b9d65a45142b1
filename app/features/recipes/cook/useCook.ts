import { appLog } from '@fendles/app/base/frame/appLog'
import { useClient } from '@fendles/app/base/library/useClient'
import { useRead } from '@fendles/app/base/library/useRead'
import { type PreparedCook, prepareCook } from '@fendles/app/parts/recipes/cook/prepareCook'
import { RECIPE_WORDING } from '@fendles/app/parts/recipes/recipeWording'
import { useRecipeReader } from '@fendles/app/parts/recipes/useRecipeReader'
import { readOnce } from '@fendles/client/reads/makeRead'
import { type RecipeRow, recipeOfRow, recipesRead } from '@fendles/client/reads/recipes/recipesRead'
import { thingNameRead } from '@fendles/client/reads/things/savedThings'
import { deletedThingRead } from '@fendles/client/reads/things/thingPage'
import { firstCookOf, openCooksRead } from '@fendles/client/recipes/timersRead'
import { isoNow } from '@fendles/core/dates/rowTime'
import type { ThingId } from '@fendles/core/ids/recordId'
import { type CookedRecipe, cookedRecipe } from '@fendles/core/recipes/reader/cookedRecipe'
import type { RecipeReader } from '@fendles/core/recipes/reader/RecipeReader'
import { RecipeRuleError } from '@fendles/core/recipes/records/recipeRuleError'
import { useIsFocused } from 'expo-router'
import { useEffect, useEffectEvent, useState } from 'react'

type CookState =
  | { kind: 'opening' }
  | { kind: 'over'; line: string }
  | { kind: 'unavailable'; line: string; retry(): void }
  | { kind: 'cooking'; cook: CookedRecipe }

/** Continues the recipe's open cooking session or starts one. */
export function useCook(recipeId: ThingId): CookState {
  const client = useClient()
  const reader = useRecipeReader()
  const [prepared, setPrepared] = useState<PreparedCook | null>(null)
  const [tries, setTries] = useState(0)

  const prepare = useEffectEvent(() =>
    prepareCook(client, { recipeId, reader }).catch(unavailableBecause),
  )
  // On a device that has just signed in, the recipe may not have been downloaded yet.
  const { data: names, isFetched } = useRead(thingNameRead(recipeId))
  const isOnDevice = names.length > 0
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs again for each try
  useEffect(() => {
    if (!isOnDevice) return
    let isWanted = true
    void prepare().then((next) => isWanted && setPrepared(next))
    return () => {
      isWanted = false
    }
  }, [isOnDevice, tries])

  const cookId = prepared?.status === 'ready' ? prepared.sessionId : null
  const { data: cook } = useRead(
    cookId === null ? null : recipesRead([recipeId], cookId),
    ([row]: RecipeRow[]) => (row && cookId ? cookedRecipe(recipeOfRow(row), cookId) : null),
  )
  const join = (sessionId: string) => setPrepared({ status: 'ready', sessionId })
  useJoinFirstCook({ cook, reader, join })
  const isInFront = useIsFocused()
  const { data: deleted } = useRead(deletedThingRead(recipeId))

  if (isFetched && !isOnDevice) {
    const [gone] = deleted
    return { kind: 'over', line: gone ? `“${gone.name}” was deleted` : 'This recipe isn’t here' }
  }
  // If the person ended the session here, this screen is already closing and doesn't need a message.
  if (cook?.session.finishedAt && isInFront) return { kind: 'over', line: 'This cook has ended' }
  if (cook) return { kind: 'cooking', cook }
  if (prepared?.status !== 'unavailable') return { kind: 'opening' }
  const retry = () => {
    setPrepared(null)
    setTries(tries + 1)
  }
  return { kind: 'unavailable', line: prepared.line, retry }
}

type Joining = { cook: CookedRecipe | null; reader: RecipeReader; join(sessionId: string): void }

/**
 * If two devices start cooking at the same time, each creates a session. The device with the later session then ends it
 * and joins the first one, unless the person has already changed something in the later one, such as the current step.
 */
function useJoinFirstCook({ cook, reader, join }: Joining): void {
  const { db } = useClient()
  const current = cook?.sessionRow ?? null
  const isUntouched = current?.revision === 1 && cook?.session.finishedAt === null
  const { data: cooks } = useRead(current && isUntouched ? openCooksRead(current.recipeId) : null)
  // `cook.id` is the id of the recipe's version, `current.id` that of the cooking session.
  const firstId = cook && firstCookOf(cook.id, cooks)
  const joinFirst = useEffectEvent(async () => {
    if (!cook || !current) return
    // The live read may still contain old rows, so check that the first session is still open.
    const stillOpen = await readOnce(db, openCooksRead(current.recipeId))
    const stillFirst = firstCookOf(cook.id, stillOpen)
    if (!stillFirst || current.id === stillFirst) return
    join(stillFirst)
    const { recipeId, id, revision: sessionRevision } = current
    await reader.endCook({ recipeId, sessionId: id, sessionRevision, endedAt: isoNow() })
  })
  useEffect(() => {
    if (firstId === null) return
    joinFirst().catch((error) => appLog.warn('cook.join', { cause: String(error) }))
  }, [firstId])
}

function unavailableBecause(error: unknown): PreparedCook {
  appLog.error('cook.prepare', { cause: String(error) })
  const line = error instanceof RecipeRuleError ? error.message : RECIPE_WORDING.openFailed
  return { status: 'unavailable', line }
}
