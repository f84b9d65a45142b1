import { useMoment } from '@fendles/app/base/dates/useMoment'
import { openShoppingList } from '@fendles/app/base/frame/navigation/openShoppingList'
import { useListSearch } from '@fendles/app/parts/lists/useListSearch'
import { useReadInView } from '@fendles/app/parts/lists/useReadInView'
import { SHOPPING_WORDING } from '@fendles/app/parts/shopping/shoppingWording'
import { ThingListPage } from '@fendles/app/parts/things/list/ThingListPage'
import { useThingList, useThingListView } from '@fendles/app/parts/things/list/useThingList'
import { recipesRead } from '@fendles/client/recipes/recipesRead'
import { type FendleId, idFrom, type ThingId } from '@fendles/core/ids/recordId'
import { HeaderControl } from '@fendles/design'
import { CartIcon } from '@fendles/design/glyphs/icons'
import { useState } from 'react'
import { RecipeFendles } from './RecipeFendles'
import { SEARCH_TEXT_FIELD } from './recipeFields'
import { recipeList } from './recipeList'
import { RowsInViewContext } from './rowsInView'
import { useRecipeActions } from './useRecipeActions'
import { useRecipes } from './useRecipes'

/** Lists all recipes of the library, or those of one fendle. */
export function RecipesScreen({ fendleId }: { fendleId: FendleId | null }) {
  const moment = useMoment()
  const search = useListSearch(useThingListView(recipeList, fendleId), SEARCH_TEXT_FIELD)
  const { choices } = search
  const list = useThingList(recipeList, { choices, source: useRecipes(search), moment })
  const inView = useReadInView(list.idsInView.map(idFrom<ThingId>), recipesRead)
  const [recipeToFile, setRecipeToFile] = useState<ThingId | null>(null)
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
            {search.control}
          </>
        }
        head={search.field}
      >
        <RecipeFendles recipeId={recipeToFile} onClose={() => setRecipeToFile(null)} />
      </ThingListPage>
    </RowsInViewContext>
  )
}
