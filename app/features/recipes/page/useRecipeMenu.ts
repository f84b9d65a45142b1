import { showMessage } from '@fendles/app/base/frame/appMessage'
import { succeedsOrShowsError } from '@fendles/app/base/frame/succeedsOrShowsError'
import { useClient } from '@fendles/app/base/library/useClient'
import { canShare, shareLink } from '@fendles/app/base/platform/share-sheet/shareLink'
import { markMade } from '@fendles/app/parts/recipes/markMade'
import type { RecipeSheet } from '@fendles/app/parts/recipes/openRecipe'
import { RECIPE_WORDING } from '@fendles/app/parts/recipes/recipeWording'
import type { ThingMenuChanges, ThingMenuRow } from '@fendles/app/parts/things/ThingMenu'
import { thingUrl } from '@fendles/app/parts/things/thingUrl'
import { useOpenThingUrl } from '@fendles/app/parts/things/useOpenThingUrl'
import type { ThingOnPage } from '@fendles/client/reads/things/thingPage'
import type { UnitSystem } from '@fendles/core/recipes/amounts/recipeUnits'
import type { LoadedRecipe } from '@fendles/core/recipes/reader/loadRecipe'
import { isShown } from '@fendles/core/recipes/shown/shownRecipe'
import { recipeMadeCount } from '@fendles/core/things/recipeMadeCount'
import { ACTION } from '@fendles/core/wording/action'
import { afterSheetDismissed } from '@fendles/design/sheets/afterSheetDismissed'

type Options = {
  page: ThingOnPage
  recipe: LoadedRecipe | null
  /** Null if there is nothing to share. */
  text: string | null
  units: UnitSystem | null
  onUnits(units: UnitSystem): void
  onReadAgain(): void
  onOpen(sheet: RecipeSheet): void
}

export function useRecipeMenu({ page, recipe, text, units, ...on }: Options): ThingMenuChanges {
  const client = useClient()
  const openThingUrl = useOpenThingUrl(page.thing)
  const { menu, madeIt, notMade, versions, shareFailed } = RECIPE_WORDING
  const link = thingUrl(page)
  const hasVersion = recipe?.status === 'ready'
  const mark = (isMade: boolean) => () => void markMade(client, page.thing.thingId, { isMade })
  const changeUnits = (before: UnitSystem) => {
    const after = before === 'metric' ? 'us' : 'metric'
    on.onUnits(after)
    showMessage({
      kind: 'receipt',
      text: RECIPE_WORDING.unitsChanged(after),
      action: { label: ACTION.undo, onPress: async () => on.onUnits(before) },
    })
  }
  const open = (sheet: RecipeSheet) => () => afterSheetDismissed(() => on.onOpen(sheet))

  return {
    first: rowsOf([
      canShare &&
        text !== null && {
          id: 'share',
          label: menu.share,
          onPress: () => void succeedsOrShowsError(shareLink(link, text), shareFailed),
        },
      { id: 'madeIt', label: madeIt, onPress: mark(true) },
      recipeMadeCount(page.thing) > 0 && { id: 'notMade', label: notMade, onPress: mark(false) },
      hasVersion && { id: 'timesMade', label: 'Times made', onPress: open('timesMade') },
      hasVersion &&
        page.notes.length > 0 && { id: 'plan', label: 'Plan it', onPress: open('plan') },
    ]),
    afterFendles: rowsOf([
      recipe && isShown(recipe) && { id: 'edit', label: menu.edit, onPress: open('edit') },
      page.notes.length > 0 && {
        id: 'readAgain',
        label: menu.readAgain,
        onPress: on.onReadAgain,
      },
      units && {
        id: 'units',
        label: menu.units,
        value: RECIPE_WORDING.units[units],
        onPress: () => changeUnits(units),
      },
      recipe &&
        recipe.versions.length > 1 && {
          id: 'versions',
          label: versions,
          onPress: open('versions'),
        },
      link !== null && {
        id: 'openOriginal',
        label: menu.openOriginal,
        onPress: () => void openThingUrl(link),
      },
    ]),
  }
}

const rowsOf = (rows: readonly (ThingMenuRow | false | null)[]) => rows.filter((row) => !!row)
