import { useMoment } from '@fendles/app/base/dates/useMoment'
import { openShoppingList } from '@fendles/app/base/frame/navigation/openShoppingList'
import { useRead } from '@fendles/app/base/library/useRead'
import type { ListSource } from '@fendles/app/parts/lists/useList'
import { useListSearch } from '@fendles/app/parts/lists/useListSearch'
import { useReadInView } from '@fendles/app/parts/lists/useReadInView'
import { SHOPPING_WORDING } from '@fendles/app/parts/shopping/shoppingWording'
import { ThingListPage } from '@fendles/app/parts/things/list/ThingListPage'
import type { ThingInList } from '@fendles/app/parts/things/list/thingInList'
import { thingList } from '@fendles/app/parts/things/list/thingList'
import {
  useThingList,
  useThingListView,
  useThingsOfKind,
} from '@fendles/app/parts/things/list/useThingList'
import { ThingFendlePicker } from '@fendles/app/parts/things/ThingFendlePicker'
import { useThing } from '@fendles/app/parts/things/useThing'
import {
  recipeIngredients,
  recipeIngredientsRead,
} from '@fendles/client/reads/recipes/recipeIngredients'
import { recipesRead } from '@fendles/client/reads/recipes/recipesRead'
import { unparsedRecipes, unparsedRecipesRead } from '@fendles/client/reads/recipes/unparsedRecipes'
import { mergeNewestFirst } from '@fendles/client/reads/things/thingLists'
import { type FendleId, idFrom, type ThingId } from '@fendles/core/ids/recordId'
import { HeaderControl } from '@fendles/design'
import { CartIcon } from '@fendles/design/glyphs/icons'
import { useLastValueWhileClosing } from '@fendles/design/pickers/useLastValueWhileClosing'
import { useState } from 'react'
import { RecipeTile, RowsInViewContext } from './RecipeTile'
import { recipeFields, SEARCH_TEXT_FIELD } from './recipeFields'
import { useRecipeActions } from './useRecipeActions'

const recipeList = thingList('recipe', {
  fields: recipeFields,
  tiles: 'large',
  Thing: RecipeTile,
  comesFrom: 'Save a link to a recipe, or write one down, and it lands here.',
})

/** Lists all recipes of the library, or those of one fendle. */
export function RecipesScreen({ fendleId }: { fendleId: FendleId | null }) {
  const moment = useMoment()
  const search = useListSearch(useThingListView(recipeList, fendleId), SEARCH_TEXT_FIELD)
  const { choices } = search
  const list = useThingList(recipeList, { choices, source: useRecipes(search), moment })
  const inView = useReadInView(list.idsInView.map(idFrom<ThingId>), recipesRead)
  const [recipeToFile, setRecipeToFile] = useState<ThingId | null>(null)
  const displayedId = useLastValueWhileClosing(recipeToFile !== null, recipeToFile)
  const actionsOf = useRecipeActions({ onFile: setRecipeToFile })
  return (
    <RowsInViewContext value={new Map(inView.map((row) => [row.recipeId, row]))}>
      <ThingListPage
        thingList={recipeList}
        list={list}
        actionsOf={actionsOf}
        controls={
          <>
            <HeaderControl
              glyph={CartIcon}
              label={SHOPPING_WORDING.shoppingList}
              onPress={openShoppingList}
              testID="recipes-shopping"
            />
            {list.source.data.length > 0 && search.control}
          </>
        }
        search={search.field}
      >
        {displayedId && (
          <RecipeFendles
            recipeId={displayedId}
            visible={recipeToFile !== null}
            onClose={() => setRecipeToFile(null)}
          />
        )}
      </ThingListPage>
    </RowsInViewContext>
  )
}

/** Includes recipes that the server is still reading or couldn't read. */
function useRecipes({ isSearched }: { isSearched: boolean }): ListSource<ThingInList> {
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

type FendlesProps = { recipeId: ThingId; visible: boolean; onClose(): void }

function RecipeFendles({ recipeId, ...sheet }: FendlesProps) {
  const { data: page } = useThing(recipeId)
  return page && <ThingFendlePicker page={page} {...sheet} />
}
