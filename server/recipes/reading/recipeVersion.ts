import { sha256Hex } from '@fendles/core/ids/digests'
import { newId } from '@fendles/core/ids/recordId'
import { readIngredient } from '@fendles/core/recipes/amounts/readIngredient'
import { measureKind } from '@fendles/core/recipes/amounts/recipeUnits'
import { SPELLED_COUNTS, spelledValue } from '@fendles/core/recipes/amounts/spelledNumbers'
import { linkIngredientsAndTools, readStep } from '@fendles/core/recipes/amounts/stepLine'
import { unitAt } from '@fendles/core/recipes/amounts/unitAt'
import { numbersInWords, WRITTEN_NUMBER } from '@fendles/core/recipes/amounts/writtenNumbers'
import type {
  IngredientLine,
  RecipeIssue,
  RecipeVersion,
  RecipeVideoState,
  VolumeConvention,
} from '@fendles/core/recipes/records/recordContents'
import { findToolsInSteps } from './findToolsInSteps'
import type { FoundRecipe } from './foundRecipe'
import { READER_VERSION } from './readerVersion'
import { PEOPLE, PORTIONS } from './recipeWords'
import { matchLines } from './sameLines'

export type SourceRecipe = {
  found: FoundRecipe
  name: string
  /** Changes when the source's recipe or the parser changes. */
  version: string
  language: string | null
  /** Set if the recipe is in a video, which the server can't watch. */
  video: RecipeVideoState | null
}

const HASH_LENGTH = 16

/** A hash that stays the same as long as the source and the parser do. It begins with `contentHashOf`. */
export function versionOf({ title, ...content }: FoundRecipe): string {
  const parts = [[READER_VERSION, content], title]
  return parts.map((part) => sha256Hex(JSON.stringify(part)).slice(0, HASH_LENGTH)).join('')
}

/** The part of a version that stays the same when the recipe is renamed. */
export const contentHashOf = (version: string) => version.slice(0, HASH_LENGTH)

/**
 * Parses the amounts, times and tools of a recipe. A line that was in the previous version keeps its id, so that the
 * person's changes to it can be carried over.
 */
export function readVersion(
  { found, name, version, language, video }: SourceRecipe,
  { sourceId, before }: { sourceId: string; before: RecipeVersion | null },
): RecipeVersion {
  const convention = volumeConventionOf(found, language)
  const ingredients: IngredientLine[] = withIds(
    found.ingredients.map((line) => line.read ?? readIngredient(line, convention)),
    // In records from before recipes had versions, the text can be "2 cups flour" instead of "flour".
    before?.kind === 'legacy_revision'
      ? before.ingredients.map((line) => ({ ...line, text: readIngredient(line, convention).text }))
      : before?.ingredients,
  )
  const tools = found.equipment.length > 0 ? found.equipment : findToolsInSteps(found.steps)
  const equipment = withIds(
    tools.map((text) => ({ text, origin: 'source', size: null })),
    before?.equipment,
  )
  const steps = withIds(found.steps.map(readStep), before?.steps)
  const servings = servingsOf(found.servings)
  return {
    kind: 'source_revision',
    sourceId,
    sourceVersion: version,
    title: name,
    yield: servings.count,
    ...(servings.isEstimated && { yieldEstimated: true }),
    ingredients,
    equipment,
    steps: linkIngredientsAndTools({ ingredients, equipment, steps }),
    ...(found.notes.length > 0 && { notes: found.notes }),
    ...(found.nutrition.length > 0 && { statedNutrition: { facts: found.nutrition } }),
    issues: [...issuesOf(found), ...doubtsOf(ingredients)],
    ...(video && { video }),
  }
}

function withIds<Line extends { text: string }>(
  lines: readonly Line[],
  before: readonly { id: string | null; text: string }[] = [],
): (Line & { id: string })[] {
  const { ids } = matchLines(before, lines)
  return lines.map((line, index) => ({ ...line, id: ids[index] ?? newId() }))
}

const AMERICAN = /\d\s*(?:oz|ounces?|lbs?|pounds?|sticks?|quarts?)\b|\d\s*°\s*F\b/i

/** Cups together with ounces, pounds or °F suggest an American recipe. */
function volumeConventionOf(
  { ingredients, steps }: FoundRecipe,
  language: string | null,
): VolumeConvention {
  const [, country] = /^en[-_](\w{2})$/i.exec(language ?? '') ?? []
  if (country) return /^us$/i.test(country) ? 'us' : 'metric'
  const words = [...ingredients.map(({ text }) => text), ...steps].join('\n')
  return /\bcups?\b/i.test(words) && AMERICAN.test(words) ? 'us' : 'metric'
}

const MAX_SERVINGS = 1000

/** "4 to 6 people" */
const COUNTED_PEOPLE = new RegExp(
  String.raw`\d+(?:\s*(?:-|–|to)\s*\d+)?\s*(?:${PORTIONS}|${PEOPLE})(?!\p{L})`,
  'iu',
)
/** "2 dozen cookies", "serves four" */
const SPELLED = new RegExp(
  String.raw`(?<!\p{L})(?:(?:(?:half\s+)?an?|\d+|${SPELLED_COUNTS})\s+)?doz(?:en)?(?!\p{L})|(?<!\p{L})(?:${SPELLED_COUNTS})(?!\p{L})`,
  'giu',
)
/** The 2 of "2 to 3 dozen" */
const FIRST_DOZENS = /\d+(?=\s*(?:-|–|to)\s*\d+\s*doz)/i
const TO_FIRST_NUMBER = new RegExp(`^\\D*?(?:${WRITTEN_NUMBER})`)

const SLICES =
  /(\d+)\s*(?:slices|pieces|squares|wedges|bars|buns|rolls|cookies|muffins)\b(\s*(?:each|per|apiece)\b)?/i

/** Returns the number of servings. `count` is null if the text doesn't say it, as in "1 loaf". */
export function servingsOf(text: string | null): { count: number | null; isEstimated: boolean } {
  const words = (text ?? '')
    .replace(FIRST_DOZENS, (count) => String(12 * Number(count)))
    .replace(SPELLED, (spelled) => String(spelledValue(spelled)))
  const [people] = COUNTED_PEOPLE.exec(words) ?? []
  const [first, second] = numbersInWords(people ?? words)
  const isWhole =
    !people &&
    ((first === 1 &&
      /\b(?:loaf|cake|pie|tart|pizza|batch|tray|pan|jar|bottle|pot)\b/i.test(words)) ||
      (first === 2 && /\b(?:loaves|cakes|pies|tarts|batches)\b/i.test(words)))
  const [, slices, each] = (isWhole && SLICES.exec(words)) || []
  if (slices) return { count: Number(slices) * ((each && first) || 1), isEstimated: false }
  // "Makes 500 g" and "a 12-inch pizza" state a size.
  const unit = unitAt(words.replace(TO_FIRST_NUMBER, ''))?.unit
  const isSize = !people && measureKind(unit) !== undefined
  if (!first || first > MAX_SERVINGS || isWhole || isSize)
    return { count: null, isEstimated: false }
  return { count: first, isEstimated: second !== undefined && /\d\s*(?:-|–|to)\s*\d/.test(words) }
}

/** Matches "tsp salt" and "1Y tsp soda", where text recognition probably lost or misread a "½". */
const LOST_NUMBER =
  /^(?:\d{1,2}\p{Lu}\s?)?(?:[Tt](?:b?sps?|easpoons?|ablespoons?)|cups?|oz|lbs?|k?g|[md]l)\b/u

function doubtsOf(ingredients: readonly IngredientLine[]): RecipeIssue[] {
  return ingredients.flatMap(({ id, text, amount }) => {
    const line = [amount.text, text].filter(Boolean).join(' ')
    const isDoubtful = LOST_NUMBER.test(line)
    const reason = `“${line}” may lack a part of its amount.`
    return isDoubtful ? [{ field: `ingredient:${id}`, reason, acknowledged: false }] : []
  })
}

function issuesOf({ isCut }: FoundRecipe): RecipeIssue[] {
  if (!isCut) return []
  const reason = 'The source may say more than this.'
  return [{ field: 'reading', reason, acknowledged: false }]
}
