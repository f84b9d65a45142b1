import { idFrom } from '@fendles/core/ids/recordId'
import type { DrawingKind } from '@fendles/core/recipes/artwork/drawing'
import { equipmentPainting, ingredientPainting } from '@fendles/core/recipes/artwork/paintingOf'
import type { LoadedRecipe } from '@fendles/core/recipes/reader/loadRecipe'
import { matchContextOf } from '@fendles/core/recipes/service/matchContext'
import { paths } from '@fendles/core/wire/paths'
import type { ArtMatches, FoodMatches } from '@fendles/core/wire/recipes'
import { type Context, Hono } from 'hono'
import type { ServerContext } from '../context'
import { nextTurn } from '../jobs/nextTurn'
import type { SignedInEnv } from '../people/signedIn'
import { accountRows } from '../storage/accountRows'
import { drawingKey, drawings } from './art/drawings'
import { foodMatches } from './foods/foodMatches'
import { foods } from './foods/foods'
import { searchFoods } from './foods/searchFoods'
import { storedRecipe } from './storedRecipe'

const MAX_LINES_PER_TURN = 100

/** Names the version of the food and drawing tables that an answer comes from. */
const SIGNATURE = 'fixed-tables-1'

/** Finds foods and drawings for the lines of a recipe, in fixed tables and without AI. */
export function matchRoutes({ db }: ServerContext) {
  const routes = new Hono<SignedInEnv>()

  function recipeOf(c: Context<SignedInEnv>): LoadedRecipe | null {
    return storedRecipe(accountRows(db, c.get('userId')), idFrom(c.req.param('id') ?? ''))
  }

  routes.post(paths.thing.recipeMatches(':id'), async (c) => {
    const loaded = recipeOf(c)
    if (!loaded) return c.json({ status: 'not_found' } satisfies FoodMatches, 404)
    const context = matchContextOf(loaded)
    // Foods are saved for a version of the recipe, so there has to be one.
    if (!context || loaded.status !== 'ready')
      return c.json({ status: 'needs_selection' } satisfies FoodMatches)
    const matches = await foodMatches(loaded.recipe.ingredients, await foods())
    const found = [...new Set(matches.flatMap(({ food }) => food ?? []))]
    const status = 'ready'
    return c.json({
      status,
      signature: SIGNATURE,
      context,
      foods: found,
      matches,
    } satisfies FoodMatches)
  })

  routes.post(paths.thing.recipeArt(':id'), async (c) => {
    const loaded = recipeOf(c)
    if (!loaded) return c.json({ status: 'not_found' } satisfies ArtMatches, 404)
    const context = matchContextOf(loaded)
    if (!context) return c.json({ status: 'needs_selection' } satisfies ArtMatches)
    return c.json({
      status: 'ready',
      signature: SIGNATURE,
      context,
      ingredients: await findDrawings('ingredient', context.ingredients, ingredientPainting),
      equipment: await findDrawings('equipment', context.equipment, equipmentPainting),
    } satisfies ArtMatches)
  })

  routes.get(paths.thing.searchFoods, async (c) =>
    c.json({ foods: searchFoods(await foods(), c.req.query('q') ?? '') }),
  )
  return routes
}

type Line = { id: string | null; text: string }

async function findDrawings<Row extends Line, Art extends string>(
  kind: DrawingKind,
  lines: readonly Row[],
  artOf: (line: Row) => Art | null,
) {
  const all = await drawings()
  const found = []
  for (const [index, line] of lines.entries()) {
    // A recipe can have hundreds of lines, so let other requests run in between.
    if (index % MAX_LINES_PER_TURN === MAX_LINES_PER_TURN - 1) await nextTurn()
    const art = artOf(line)
    const image = art && all.get(drawingKey(kind, art))?.record
    found.push({ id: line.id, index, art, image: image ?? null })
  }
  return found
}
