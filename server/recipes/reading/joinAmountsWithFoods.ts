import { readAmount } from '@fendles/core/recipes/amounts/readAmount'
import type { FoundIngredient } from './foundRecipe'

const MAX_AMOUNT_LENGTH = 25
/** The total below a list of ingredients, such as "Total weight: 8.5 kg" or "Total 170%". */
const TOTAL = /^total(?: weight)?:?[\s\d.,]*(?:k?g|%)?$/i

/** The header row of a table of ingredients, such as "Amount Ingredient". */
const COLUMNS =
  /^(?:(?:ingredients?|items?|groups?|name|amount|quantity|qty|measure(?:ment)?s?|units?|weight|features|us|metric|imperial|grams|menge|zutat(?:en)?|einheit|percent(?:age)?|baker[’']?s)\b\W*){2,}$/i

/** The space before a percentage, as in "Flour 500 g 100%" */
const PERCENT = /(?<=\d\s?k?g)(?= \d[\d.,]*\s?%$)/i

const UNIT_COLUMN = /^(?:k?g|grams?|ml|l(?:it(?:re|er)s)?|oz|lbs?|%)$/i

/** Ingredients that often have no amount: salt, and "butter for the tin" */
const NEEDS_NONE = /(?<!\p{L})(?:salt|salz|sel|sale?|for|für|pour|para|per)(?!\p{L})/iu
const AMOUNT_IN_WORDS =
  /^(?:to taste|as needed|nach (?:geschmack|belieben)|(?:à|selon le) goût|al gusto|q\.?\s?b\.?)$/i

/** Some pages put "200 g" and "flour" in separate elements, in either order. */
export function joinAmountsWithFoods(all: readonly FoundIngredient[]): FoundIngredient[] {
  const lines = applyColumnHeaders(
    all.flatMap(({ text, group }) =>
      TOTAL.test(text) || COLUMNS.test(text) ? [] : { text: text.replace(PERCENT, ','), group },
    ),
  )
  const isBare = lines.map(({ text }) => isBareAmount(text))
  const amountsFollow = areAmountsAfterFoods(lines, isBare)
  const joined: FoundIngredient[] = []
  for (const [at, line] of lines.entries()) {
    const last = joined.at(-1)
    // "4 cloves" can be a whole ingredient, followed by "1 cinnamon stick".
    const isNew = /^[\d\p{No}]/u.test(line.text) && /\p{L}/u.test(last?.text ?? '')
    const isInGroup = last?.group === line.group
    const continuesAmount = isBare[at - 1] && isInGroup && (!isNew || /^\d+\s?%/.test(line.text))
    if (last && amountsFollow && AMOUNT_IN_WORDS.test(line.text)) last.text += `, ${line.text}`
    else if (!last || !(amountsFollow ? isBare[at] : continuesAmount)) joined.push({ ...line })
    else if (!amountsFollow) last.text += ` ${line.text}`
    // With two columns of amounts, it is unclear which is right, so neither is used.
    else if (!isBare[at - 1] && !isBare[at + 1]) last.text = `${line.text} ${last.text}`
  }
  return joined
}

/** Whether amounts come after their foods: "Rice", "200 g", "Milk", "1 l", "Salt". */
function areAmountsAfterFoods(
  lines: readonly FoundIngredient[],
  isBare: readonly boolean[],
): boolean {
  const foodsAbove = isBare.indexOf(true)
  const foodsBelow = isBare.length - 1 - isBare.lastIndexOf(true)
  if (foodsAbove < 1 || isBare.filter(Boolean).length < 2) return false
  if (foodsBelow === 0) return true
  const hasTwoAmounts = lines.some(
    ({ text }, index) => !isBare[index] && isBare[index + 1] && readAmount(text),
  )
  // In "Salt", "200 g", "Rice", "1 l", "Milk", salt has no amount, so amounts are above foods.
  return !hasTwoAmounts && foodsBelow >= foodsAbove && !NEEDS_NONE.test(lines[0]?.text ?? '')
}

/** Applies column headers to the numbers below: "KG", "%", "Flour", "5.000", "50.00" means "5.000 KG" of flour. */
function applyColumnHeaders(lines: readonly FoundIngredient[]): readonly FoundIngredient[] {
  const heads = lines.slice(
    0,
    lines.findIndex(({ text }) => !UNIT_COLUMN.test(text)),
  )
  const column = heads.findIndex(({ text }) => text !== '%')
  if (column === -1) return lines
  const isNumber = (at: number) => /^[\d.,]+$/.test(lines[at]?.text ?? '')
  return lines.slice(heads.length).flatMap((line, index) => {
    const at = index + heads.length
    if (isNumber(at)) return []
    const amount = isNumber(at + 1 + column)
      ? `${lines[at + 1 + column]?.text} ${heads[column]?.text} `
      : ''
    return { ...line, text: amount + line.text }
  })
}

function isBareAmount(text: string): boolean {
  // Reduces "20 g, fresh" and "4 each" to their amounts.
  const bare = text.replace(/\([^()]*\)|\beach\b|,\s.*$/g, '').trim()
  // "1/2 φλ." ends in the abbreviation of an unknown unit.
  const hasUnknownUnit = /^[\d\p{No}][\d.,/]*\s\p{L}{1,5}\.$/u.test(bare)
  return (
    hasUnknownUnit ||
    (bare.length <= MAX_AMOUNT_LENGTH && readAmount(`${bare} food`)?.rest === 'food')
  )
}
