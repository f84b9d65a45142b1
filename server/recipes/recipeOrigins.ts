import type { NoteId } from '@fendles/core/ids/recordId'
import { foldName } from '@fendles/core/ids/textFolding'
import type { RecipeVersion } from '@fendles/core/recipes/records/recordContents'
import { recipe_records } from '@fendles/core/schema/recipeTables'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import { recipe_origins } from '../storage/serverTables'
import { readVersion } from './reading/recipeVersion'
import type { Context } from './recipeRecords'
import type { NoteRecipe } from './recipesOfNote'

export type Origin = StoredRow<typeof recipe_origins>

/** A changed recipe is an earlier one with another name if they have at least this share of their lines in common. */
const MIN_LIKENESS = 0.5
/** If more recipes than this have changed, only their names are compared. */
const MAX_COMPARED = 10

type Identify = (recipe: { key: string; version: string }) => string
const byKey: Identify = ({ key }) => key
const byKeyAndVersion: Identify = ({ key, version }) => `${key} ${version}`
/** A recipe's name can change without its text, for example if it is named after its note. */
const bySourceAndVersion: Identify = ({ key, version }) => `${sourceOfKey(key)} ${version}`

/** Finds which recipes in a note have been saved before, and as which `recipe_id`. */
export function findOrigins(
  { rows }: Pick<Context, 'rows'>,
  noteId: NoteId,
  recipes: readonly NoteRecipe[],
): Map<NoteRecipe, Origin> {
  const unmatched = new Set(rows.where(recipe_origins, Sql`"note_id" = ?`, noteId))
  const originByRecipe = new Map<NoteRecipe, Origin>()
  const take = (recipe: NoteRecipe, origin: Origin | undefined) => {
    if (!origin || originByRecipe.has(recipe) || !unmatched.delete(origin)) return
    originByRecipe.set(recipe, origin)
  }
  const match = (identify: Identify) => {
    const origins = new Map(
      [...unmatched].map((origin) => {
        const { recipe_key: key, source_version: version } = origin
        return [identify({ key, version }), origin]
      }),
    )
    for (const recipe of recipes) take(recipe, origins.get(identify(recipe)))
  }
  match(byKeyAndVersion)
  match(bySourceAndVersion)
  const changed = recipes.filter((recipe) => !originByRecipe.has(recipe))
  if (unmatched.size > 0 && changed.length <= MAX_COMPARED) {
    for (const { recipe, origin } of alikeRecipes({ rows }, changed, unmatched)) {
      take(recipe, origin)
    }
  }
  match(byKey)
  return originByRecipe
}

const sourceOfKey = (key: string) => key.split(' ', 1)[0]

/**
 * Pairs of changed and earlier recipes that are probably the same, the most similar first. The name alone isn't enough:
 * a recipe can be renamed and its old name given to a new one.
 */
export function alikeRecipes(
  { rows }: Pick<Context, 'rows'>,
  changed: readonly NoteRecipe[],
  earlier: ReadonlySet<Origin>,
) {
  const parsed = changed.map((recipe) => ({
    recipe,
    lines: linesOf(readVersion(recipe, { sourceId: '', before: null })),
  }))
  const pairs = [...earlier].flatMap((origin) => {
    const { recipe_key: key, version_id: versionId } = origin
    const ofSource = parsed.filter(({ recipe }) => recipe.source.id === sourceOfKey(key))
    const content = ofSource.length > 0 && rows.find(recipe_records, versionId)?.content
    if (!content) return []
    const before = linesOf(JSON.parse(content))
    return ofSource.map(({ recipe, lines }) => {
      const size = Math.min(lines.size, before.size)
      // A recipe without lines can have become any other.
      const likeness = size === 0 ? MIN_LIKENESS : lines.intersection(before).size / size
      const isSameName = recipe.key === key
      return { recipe, origin, likeness: likeness + (isSameName ? MIN_LIKENESS : 0) }
    })
  })
  return pairs
    .filter(({ likeness }) => likeness >= MIN_LIKENESS)
    .toSorted((one, other) => other.likeness - one.likeness)
}

function linesOf({ ingredients, steps }: RecipeVersion): Set<string> {
  return new Set([...ingredients, ...steps].map(({ text }) => foldName(text)))
}
