/*
 * Fills the sample account's shopping list with two recipes and four typed lines, then ticks some
 * of them off. Planners turn recipes and texts into writes, and `change` wraps a batch of writes
 * in one operation for `push`. The work takes two pushes because the lines to tick are found by
 * reading the stored rows, which have to hold the first batch by then. Both batches share one
 * clock reading and one id counter, so the order of calls decides which id goes where.
 */
import { isoNow } from '@fendles/core/dates/rowTime'
import { liveRecordsOf } from '@fendles/core/recipes/records/liveRecords'
import { shopping_lines } from '@fendles/core/schema/recipeTables'
import { Sql } from '@fendles/core/schema/sql'
import { planAddTypedLine } from '@fendles/core/shopping/linesOfList'
import { planAddRecipe } from '@fendles/core/shopping/recipesOnList'
import type { ShoppingWrite } from '@fendles/core/wire/payloads/shoppingChange'
import { recipeRecords } from '../recipes/recipeRecords'
import type { AccountRows } from '../storage/accountRows'
import { type SentOperation, sampleId, sampleThingId } from './sampleOperations'

/** Both need onions, which the server merges into one line. */
const RECIPES = ['Red lentil soup', 'Three-bean chili']
/**
 * Each text goes through `planAddTypedLine` on its own. Two of them are repeated in `BOUGHT`, so a
 * change of spelling here has to be made there too.
 */
const TYPED = ['Oat milk', 'Rye bread', 'Dishwasher tablets', 'Something for the neighbours’ cat']
/**
 * Compared with the stored line names by exact, case-sensitive equality. “carrots” is not among
 * the typed texts, so a line of that name has to come out of the recipes. A name that matches no
 * line is passed over without an error.
 */
const BOUGHT = ['Rye bread', 'Dishwasher tablets', 'carrots']

/**
 * Needs both recipes stored beforehand, each with a live `source_revision` record. `push` must
 * resolve only once its writes can be read through `rows`, or the second half finds no lines to
 * tick. A rejected push ends the function, so a failed first push leaves nothing ticked.
 */
export async function fillShoppingList(
  rows: AccountRows,
  push: (ops: SentOperation[]) => Promise<void>,
): Promise<void> {
  // Read once, so that the planned writes, both operations and the ticks carry the same time
  // however long the pushes take.
  const now = isoNow()
  // Counts across both pushes. Starting again for the second one would hand out the same seeds
  // twice.
  let ids = 0
  // The counter goes up before it is used, so the seeds are “shopping 1”, “shopping 2” and so on.
  // Adding or reordering calls shifts the seed of every id after that point.
  const newId = () => sampleId(`shopping ${++ids}`)
  // The planners get an empty list, and nothing here updates it between calls. The second recipe
  // is therefore planned without sight of the first one's lines, which leaves the shared onions
  // for the server to merge.
  const context = { list: { recipes: [], sources: [], lines: [], aisles: [] }, newId, now }
  // Sends all its writes as the payload of a single operation. The writes are planned before this
  // runs, so they take their ids first, followed by `opId` and then `entityId`.
  const change = (writes: ShoppingWrite[]) =>
    push([
      {
        entity: 'shopping_change',
        op: 'upsert',
        opId: newId(),
        entityId: newId(),
        clientUpdatedAt: now,
        payload: { writes },
      },
    ])

  // Both recipes and the typed texts are planned before `change` is called. An error in any plan
  // therefore stops the function before anything has been pushed.
  await change([
    ...RECIPES.flatMap((title) => {
      // The id is derived from kind and title instead of being looked up, so the title has to be
      // spelt as it was when the recipe was stored under this id.
      const recipeId = sampleThingId({ kind: 'recipe', name: title })
      // Takes the first live revision in the order that `liveRecordsOf` returns them. An empty
      // result leaves `version` undefined.
      const [version] = liveRecordsOf(recipeRecords(rows, recipeId), 'source_revision')
      // Stops with the title in the message, which points to a recipe that was not stored before
      // this ran or whose title differs.
      if (!version) throw new Error(`The recipe “${title}” has no version yet.`)
      // Renamed because `yield` is a reserved word in strict code and cannot be a variable name.
      const { yield: servings, ingredients: lines } = version.content
      // An ingredient without an id gets its position as text: the first becomes “0”, the third
      // “2”. An empty string would be kept, since `??` replaces only null and undefined. The whole
      // ingredient text also serves as the name.
      const ingredients = lines.map(({ id, text, amount }, index) => {
        return { id: id ?? String(index), text, name: text, amount }
      })
      // Holds the ids after the fallback has been applied, so that ingredients without an id of
      // their own are selected too. Building it from `lines` would miss them.
      const ingredientIds = new Set(ingredients.map(({ id }) => id))
      // `baseServings` and the `servings` passed below are the same number and the scale is 1, so
      // the recipe is asked for in the size it was written for.
      const recipe = { recipeId, title, baseServings: servings, ingredients }
      return planAddRecipe({ recipe, servings, scale: 1, ingredientIds }, context)
    }),
    ...TYPED.flatMap((text) => planAddTypedLine(text, context)),
  ])
  // Read back from storage because the planned writes are not what ends up there: the server may
  // have merged lines, and the ticks need the ids of the lines that remain. Deleted lines are left
  // out before the names are compared.
  const bought = rows
    .where(shopping_lines, Sql`deleted_at IS NULL`)
    .filter(({ name }) => BOUGHT.includes(name))
  // Sends only `tickedAt` for each line, under the id it already has. If no name matched, an
  // operation with an empty list of writes is still pushed.
  await change(
    bought.map(({ id }) => ({
      table: 'shopping_lines',
      op: 'upsert',
      id,
      fields: { tickedAt: now },
    })),
  )
}
