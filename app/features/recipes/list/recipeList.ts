import { thingList } from '@fendles/app/parts/things/list/thingList'
import { RecipeTile } from './RecipeTile'
import { recipeFields } from './recipeFields'

export const recipeList = thingList('recipe', {
  fields: recipeFields,
  tiles: 'large',
  Thing: RecipeTile,
  comesFrom: 'Save a link to a recipe, or write one down, and it lands here.',
})
