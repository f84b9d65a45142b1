import { DocumentBand } from '@fendles/app/parts/documents/DocumentBand'
import { LinkRow } from '@fendles/app/parts/documents/LinkRow'
import type { RecipeSheet } from '@fendles/app/parts/recipes/openRecipe'
import type { LoadedRecipe } from '@fendles/core/recipes/reader/loadRecipe'
import { count } from '@fendles/core/wording/count'
import { NutritionRow } from '../nutrition/NutritionRow'

type Props = { recipe: LoadedRecipe; onOpen(sheet: RecipeSheet): void }

export function RecipeLinkRows({ recipe, onOpen }: Props) {
  if (recipe.status !== 'ready') return null
  const hasIngredients = recipe.recipe.ingredients.length > 0
  const openIssues = recipe.issues.filter(({ acknowledged }) => !acknowledged).length
  if (!hasIngredients && openIssues === 0) return null
  return (
    <DocumentBand>
      {hasIngredients && <NutritionRow recipe={recipe} onPress={() => onOpen('nutrition')} />}
      {openIssues > 0 && (
        <LinkRow
          title={`${count(openIssues, 'detail')} to check`}
          onPress={() => onOpen('issues')}
          testID="recipe-issues-row"
        />
      )}
    </DocumentBand>
  )
}
