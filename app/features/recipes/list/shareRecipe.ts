import { phoneLocale } from '@fendles/app/base/platform/phoneLocale'
import { shareLink } from '@fendles/app/base/platform/shareLink'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { readOnce } from '@fendles/client/reads/makeRead'
import { recipeOfRow, recipesRead } from '@fendles/client/recipes/recipesRead'
import type { ThingId } from '@fendles/core/ids/recordId'
import type { UnitSystem } from '@fendles/core/recipes/amounts/recipeUnits'
import { loadedRecipe } from '@fendles/core/recipes/reader/loadRecipe'
import { isShown } from '@fendles/core/recipes/shown/shownRecipe'
import { recipePageModel } from '../page/recipePageModel'
import { recipeShareText } from '../page/recipeShareText'

type Shared = { id: ThingId; name: string; link: string | null; units: UnitSystem | null }

export async function shareRecipe(client: LibraryClient, { id, name, link, units }: Shared) {
  const [row] = await readOnce(client.db, recipesRead([id]))
  const recipe = row && loadedRecipe(recipeOfRow(row))
  const options = { units: units ?? 'metric', locale: phoneLocale(), chosen: null } as const
  const text = recipe && isShown(recipe) && recipeShareText(name, recipePageModel(recipe, options))
  await shareLink(link, text || name)
}
