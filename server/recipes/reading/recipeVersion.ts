import { sha256Hex } from '@fendles/core/ids/digests'
import { newId } from '@fendles/core/ids/recordId'
import { readIngredient } from '@fendles/core/recipes/amounts/readIngredient'
import { measureKind } from '@fendles/core/recipes/amounts/recipeUnits'
import { SPELLED_COUNTS, spelledValue } from '@fendles/core/recipes/amounts/spelledNumbers'
import { readStep, withUses } from '@fendles/core/recipes/amounts/stepLine'
import { unitAt } from '@fendles/core/recipes/amounts/unitAt'
import { numbersInWords, WRITTEN_NUMBER } from '@fendles/core/recipes/amounts/writtenNumbers'
import type {
  IngredientLine,
  RecipeIssue,
  RecipeVersion,
  RecipeVideoState,
  VolumeConvention,
} from '@fendles/core/recipes/records/recordContents'
import type { FoundRecipe } from './foundRecipe'
import { READER } from './reader'
import { PEOPLE, PORTIONS } from './recipeWords'
import { matchLines } from './sameLines'
import { toolsInSteps } from './toolsInSteps'

export type SaidRecipe = {
  found: FoundRecipe
  name: string
  /** Changes with what the source says. */
  version: string
  language: string | null
  /** Where it is said in a video, which nobody here can watch. */
  video: RecipeVideoState | null
}

/** Equal as long as the source says the same, and is read the same way. */
export function versionOf(found: FoundRecipe): string {
  return sha256Hex(JSON.stringify([READER, found])).slice(0, 32)
}

/**
 * Reads the amounts, times and tools of a recipe. A line that stood in the version before keeps its id,
 * and with it all that the person did to it.
 */
export function readVersion(
  { found, name, version, language, video }: SaidRecipe,
  { sourceId, before }: { sourceId: string; before: RecipeVersion | null },
): RecipeVersion {
  const convention = volumeConventionOf(found, language)
  const ingredients: IngredientLine[] = withIds(
    found.ingredients.map((line) => line.read ?? readIngredient(line, convention)),
    before?.ingredients.map(({ id, text, group }) => {
      // In older recipes, the name of an ingredient is its whole line.
      const isLine = before.kind === 'legacy_revision'
      return { id, text: isLine ? readIngredient({ text, group }, convention).text : text }
    }),
  )
  const tools = found.equipment.length > 0 ? found.equipment : toolsInSteps(found.steps)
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
    steps: withUses({ ingredients, equipment, steps }),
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

/** Whose cups these are. Only Americans weigh in ounces and still measure in cups. */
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

const EATERS = new RegExp(
  String.raw`\d+(?:\s*(?:-|–|to)\s*\d+)?\s*(?:${PORTIONS}|${PEOPLE})(?!\p{L})`,
  'iu',
)
/** "2 dozen cookies", "serves four" */
const SPELLED = new RegExp(
  String.raw`(?<!\p{L})(?:(?:(?:half\s+)?an?|\d+|${SPELLED_COUNTS})\s+)?dozen(?!\p{L})|(?<!\p{L})(?:${SPELLED_COUNTS})(?!\p{L})`,
  'giu',
)
const TO_FIRST_NUMBER = new RegExp(`^\\D*?(?:${WRITTEN_NUMBER})`)

/** Of "1 loaf" nobody knows how many eat of it. */
export function servingsOf(text: string | null): { count: number | null; isEstimated: boolean } {
  const words = (text ?? '').replace(SPELLED, (spelled) => String(spelledValue(spelled)))
  const [people] = EATERS.exec(words) ?? []
  const [first, second] = numbersInWords(people ?? words)
  const isWhole =
    !people &&
    ((first === 1 && /\b(?:loaf|cake|pie|tart|pizza|batch|jar|bottle|pot)\b/i.test(words)) ||
      (first === 2 && /\b(?:loaves|cakes|pies|tarts|batches)\b/i.test(words)))
  // "Makes 500 g", "a 12-inch pizza"
  const unit = unitAt(words.replace(TO_FIRST_NUMBER, ''))?.unit
  const isSize = !people && measureKind(unit) !== undefined
  if (!first || first > MAX_SERVINGS || isWhole || isSize)
    return { count: null, isEstimated: false }
  return { count: first, isEstimated: second !== undefined && /\d\s*(?:-|–|to)\s*\d/.test(words) }
}

/** "tsp salt" and "1Y tsp baking powder": where a picture is read, fractions get lost. */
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
