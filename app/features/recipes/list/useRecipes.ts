import { useRead } from '@fendles/app/base/library/useRead'
import type { ListSource } from '@fendles/app/parts/lists/useList'
import type { ThingInList } from '@fendles/app/parts/things/list/thingInList'
import { useThingsOfKind } from '@fendles/app/parts/things/list/useThingList'
import { recipeIngredients, recipeIngredientsRead } from '@fendles/client/reads/recipeIngredients'
import { mergeNewestFirst } from '@fendles/client/reads/thingLists'
import { unparsedRecipes, unparsedRecipesRead } from '@fendles/client/reads/unparsedRecipes'

/** Includes recipes that the server is still reading or couldn't read. */
export function useRecipes({ isSearched }: { isSearched: boolean }): ListSource<ThingInList> {
  const saved = useThingsOfKind('recipe', { newestFirst: true })
  const { data: pending } = useRead(unparsedRecipesRead(), unparsedRecipes)
  const ingredients = useRead(isSearched ? recipeIngredientsRead() : null, recipeIngredients)
  const recipes: readonly ThingInList[] = mergeNewestFirst(saved.data, pending)
  return {
    ...saved,
    data: isSearched
      ? recipes.map((recipe) => ({ ...recipe, ingredients: ingredients.data.get(recipe.id) }))
      : recipes,
    isBehind: isSearched && !ingredients.isFetched && !ingredients.isError,
  }
}
