import { showMessage } from '@fendles/app/base/frame/appMessage'
import { openNote } from '@fendles/app/base/frame/navigation/openNote'
import { succeedsOrShowsError } from '@fendles/app/base/frame/succeedsOrShowsError'
import { syncFully } from '@fendles/app/base/library/syncFully'
import { useClient } from '@fendles/app/base/library/useClient'
import { useRead } from '@fendles/app/base/library/useRead'
import { phoneLocale } from '@fendles/app/base/platform/phoneLocale'
import { RECIPE_WORDING } from '@fendles/app/parts/recipes/recipeWording'
import { type RecipeRow, recipeOfRow, recipesRead } from '@fendles/client/reads/recipes/recipesRead'
import {
  CatchingUpError,
  keepMineAsCopy,
  keepSaved,
  NeedsConnectionError,
  type Recovery,
  tryAgain,
} from '@fendles/client/recipes/review/answerRefused'
import {
  refusedRecipeChange,
  refusedRecipeChangesRead,
} from '@fendles/client/recipes/review/refusedRecipeChanges'
import { isoNow } from '@fendles/core/dates/rowTime'
import { newId } from '@fendles/core/ids/recordId'
import { applyRefusedActions } from '@fendles/core/recipes/changes/applyRefusedActions'
import { loadedRecipe } from '@fendles/core/recipes/reader/loadRecipe'
import { RecipeRuleError } from '@fendles/core/recipes/records/recipeRuleError'
import { isShown } from '@fendles/core/recipes/shown/shownRecipe'
import { receipt } from '@fendles/core/wording/receipt'
import type { OpenedRecipe } from '../openedRecipe'
import { recipeNoteText } from '../page/recipeAsText'
import { recipePageModel } from '../page/recipePageModel'
import { recoveryRows, refusedCookNotes } from './recoveryRows'

export function useRecovery(
  { thing }: OpenedRecipe,
  on: { onBusy(isBusy: boolean): void; onAnswered(): void },
) {
  const client = useClient()
  const { data: saved } = useRead(recipesRead([thing.thingId]), asSaved)
  const { data: refused, isFetched } = useRead(refusedRecipeChangesRead(thing.thingId))

  const actions = refused.map((change) => refusedRecipeChange(change).action)
  const readable = actions.filter((action) => action !== null)
  const mine = saved && loadedRecipe(applyRefusedActions(saved, readable, { newId, at: isoNow() }))
  const locale = phoneLocale()
  const recovery: Recovery = {
    client,
    recipeId: thing.thingId,
    sync: () => syncFully(client),
  }

  async function answer(send: () => Promise<unknown>): Promise<void> {
    on.onBusy(true)
    const isAnswered = await succeedsOrShowsError(send(), whyNot)
    on.onBusy(false)
    if (isAnswered) on.onAnswered()
  }
  async function keepMine(): Promise<void> {
    if (!mine || !isShown(mine)) throw new RecipeRuleError('There is no recipe to copy.')
    // Don't convert units, because the note has the only copy of the amounts that the person typed.
    const model = recipePageModel(mine, { units: 'original', locale, chosen: null })
    const body = recipeNoteText(model, refusedCookNotes(actions).values())
    const noteId = await keepMineAsCopy(recovery, { title: thing.name, body })
    showMessage({
      kind: 'receipt',
      text: receipt({ did: 'Saved as a new note' }),
      action: { label: RECIPE_WORDING.openNote, onPress: () => openNote(noteId) },
    })
  }
  return {
    isRead: isFetched && saved !== null,
    isRefused: refused.length > 0,
    rows: saved && mine ? recoveryRows({ saved: loadedRecipe(saved), mine, actions, locale }) : [],
    tryAgain: () => answer(() => tryAgain(recovery)),
    keepSaved: () => answer(() => keepSaved(recovery)),
    keepMine: () => answer(keepMine),
  }
}

/** The recipe as the server has it, without changes that only this phone has. */
function asSaved([row]: readonly RecipeRow[]) {
  return row ? recipeOfRow({ ...row, changes: '[]' }) : null
}

function whyNot(error: unknown): string {
  const isForPeople = [NeedsConnectionError, CatchingUpError, RecipeRuleError].some(
    (kind) => error instanceof kind,
  )
  return isForPeople && error instanceof Error ? error.message : RECIPE_WORDING.saveFailed
}
