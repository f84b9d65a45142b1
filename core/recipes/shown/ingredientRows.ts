import { recipeAmountHasNumber, recipeAmountWordsHoldANumeral } from '../amounts/amountQuestions'
import { pluralizeIngredient, pluralizeUnit, splitLeadingUnit } from '../amounts/countedUnits'
import { partHeadings } from '../amounts/partHeadings'
import { recipeIngredientExtraWords } from '../amounts/recipeIngredientExtraWords'
import { recipeIngredientPresentation } from '../amounts/recipeIngredientPresentation'
import { NOT_SCALED, scaleAmountsInText } from '../amounts/scaleAmountsInText'
import { ingredientPainting } from '../artwork/paintingOf'
import type { IngredientArtId } from '../artwork/paintings'
import type { Amount, IngredientLine } from '../records/recordContents'
import { lineScale } from './lineScale'
import { preferWrittenMeasure } from './preferWrittenMeasure'
import { type AmountOptions, NO_AMOUNT, showAmount } from './shownAmount'
import type { ShownRecipe } from './shownRecipe'

/** The heading above a section. An empty `label` separates ingredients without a section from a section above them. */
export type GroupRow = { kind: 'group'; key: string; label: string }

export type IngredientRow = {
  kind: 'ingredient'
  key: string
  art: IngredientArtId | null
  /** Empty if no amount is shown. */
  amount: string
  name: string
  /** ", finely chopped" */
  preparation: string | null
  /** True if the recipe is scaled but this amount isn't. `preparation` then says so. */
  isFixed: boolean
}

export type RowOptions = Pick<AmountOptions, 'scale' | 'units' | 'locale'>

export function buildIngredients(
  { status, recipe }: Pick<ShownRecipe, 'status'> & { recipe: { ingredients: IngredientLine[] } },
  options: RowOptions,
): (GroupRow | IngredientRow)[] {
  const headings = partHeadings(recipe.ingredients.map(({ group }) => group))
  const isOlder = status === 'legacy'
  return recipe.ingredients.flatMap((line, index) => {
    const label = headings[index] ?? null
    const row = ingredientRow(line, { ...options, isOlder })
    const withKey = { key: line.id ?? String(index), ...row }
    return label === null
      ? [withKey]
      : [{ kind: 'group' as const, key: `group:${index}`, label }, withKey]
  })
}

function ingredientRow(
  written: IngredientLine,
  { isOlder, ...options }: RowOptions & { isOlder: boolean },
): Omit<IngredientRow, 'key'> {
  const line = preferWrittenMeasure(written, options.units)
  const { amount, optional } = line
  const scale = lineScale(line, options.scale)
  const isFixed = scale !== options.scale
  // In older recipes, an amount that wasn't understood contains the whole line.
  const isUnread = isOlder && amount.value === null
  const shown = isUnread ? NO_AMOUNT : showAmount(amount, { ...options, scale, name: line.text })
  const scaling = { scale, locale: options.locale }
  const { name, amount: amountText } = presentationOf(line, shown.text, scaling)
  const isOnlyWords = amountText !== '' && !saysHowMuch(amount)
  const extra = recipeIngredientExtraWords({
    name,
    preparation: scaleAmountsInText(line.preparation?.trim() ?? '', scaling, line),
    // "a pinch" reads better after the name than before it.
    wordsOnlyAmount: isOnlyWords ? amountText : '',
    optional,
  })
  if (isFixed) extra.push(NOT_SCALED)
  const counted = withCount({ amount: isOnlyWords ? '' : amountText, name }, shown.count)
  const row = partOfFruit(counted, { amount, scale }) ?? counted
  return {
    kind: 'ingredient',
    art: ingredientPainting(line),
    amount: row.amount,
    name: row.name,
    preparation: extra.length > 0 ? `, ${extra.join(', ')}` : null,
    isFixed,
  }
}

type Scaling = Pick<RowOptions, 'scale' | 'locale'>

/** Amounts in the name, as in "butter (2 sticks)", are multiplied. */
export function ingredientNameOf(
  line: IngredientLine,
  scaling: Scaling = { scale: 1, locale: 'en-US' },
): string {
  return presentationOf(line, '', scaling).name
}

function presentationOf({ text, amount }: IngredientLine, formatted: string, scaling: Scaling) {
  const { name, amount: amountText } = recipeIngredientPresentation({ text, amount, formatted })
  return { name: scaleAmountsInText(name, scaling, { text, amount }), amount: amountText }
}

export function saysHowMuch(amount: Amount): boolean {
  return recipeAmountHasNumber(amount) || recipeAmountWordsHoldANumeral(amount)
}

type Words = { amount: string; name: string }

/** Chooses singular or plural to match the count: "2 cloves garlic", "1 onion". */
export function withCount({ amount, name }: Words, count: number | null): Words {
  if (amount === '' || count === null) return { amount, name }
  const counted = splitLeadingUnit(name)
  if (!counted) return { amount, name: pluralizeIngredient(name, count) }
  return { amount: `${amount} ${pluralizeUnit(counted.word, count)}`, name: counted.rest }
}

/** Turns "2 whole" and "lemon juice" into the juice of 2 lemons. */
function partOfFruit(
  words: Words,
  { amount, scale }: { amount: Amount; scale: number },
): Words | null {
  const [, count] = /^(.*\S)\s+(?:whole|each)$/i.exec(words.amount) ?? []
  const [, fruit, part] = /^(.*\S)\s+(juice|zest)$/i.exec(words.name) ?? []
  if (!count || !fruit || !part || amount.value === null || amount.expression) return null
  const name = pluralizeIngredient(fruit, amount.value * scale)
  return { amount: `${part.toLowerCase()} of ${count}`, name }
}
