import { isCountedFood } from '@fendles/core/recipes/amounts/countedUnits'
import { readAmount } from '@fendles/core/recipes/amounts/readAmount'
import { isAmount, startOfRemark } from './amountLines'
import { isAboutDish } from './dishFacts'
import { countKitchenVerbs, isSoldAsFood } from './kitchenWords'
import { sectionOf } from './sectionOf'
import { isTyped, type TextLine } from './textLines'

/** "Topping: 1 stick butter" */
const LABEL = /^(\p{L}[\p{L} ]{1,30}:)\s+(?=\S)/u
/** Where the next food of a list on a web page begins. */
const BEFORE_AMOUNT = /(?:[,;]\s+|\s*\t\s*)(?=[\d\p{No}])(?![^()]{0,160}\))/u
/** A page's text can list several amounts in a sentence. */
const MIN_FOODS_IN_SENTENCE = 3

/** True for "2 tsp salt" and "2 onions", but not for the "1 red" of "2 onions, 1 red". */
function isClearAmount(text: string): boolean {
  const read = readAmount(text)
  return (
    read !== null && (read.amount.unit !== null || read.rest.split(/[\s,]/).some(isCountedFood))
  )
}

/** Splits "1 cup butter, softened, 2 eggs, salt" and "2 eggs -1 cup flour" into their ingredients. */
export function splitIngredients(list: string): string[] {
  return list.split(
    / ?\t\s*| -(?=\d)|[,;]\s+(?![^()]{0,160}\)|(?:at|for|cut|plus|or)\s|(?:\p{L}+ly )?\p{L}{3,}ed(?:[,;]|$|\s(?:and|or)\s))/iu,
  )
}

/** Splits a line such as "1 cup flour, 1 egg, 200 ml milk". */
export function splitFoods<Line extends TextLine>(line: Line): Line[] {
  const foods = isTyped(line) ? splitIngredients(line.text) : line.text.split(BEFORE_AMOUNT)
  const isList = isTyped(line)
    ? areTypedFoods(line, foods)
    : foods.length >= MIN_FOODS_IN_SENTENCE && foods.every((text) => isAmount({ ...line, text }))
  return isList ? foods.map((text) => ({ ...line, text, isItem: true })) : [line]
}

function areTypedFoods(line: TextLine, foods: readonly string[]): boolean {
  const isFood = (text: string) => isAmount({ ...line, text }) && isClearAmount(text)
  const amounts = foods.filter(isFood).length
  const isStep = /[.!]$/.test(line.text) && countKitchenVerbs(line.text) > 0
  if (isStep || amounts < 2 || !isFood(foods[0] ?? '')) return false
  // Between so many amounts, "salt" is a food of its own, and not about the one before.
  return (
    amounts >= MIN_FOODS_IN_SENTENCE || foods.every((text) => isFood(text) || isSoldAsFood(text))
  )
}

/** Gives each food that somebody typed a line of its own, also those in "Topping: 1 stick butter, 1 cup sugar". */
export function splitTypedFoods(lines: readonly TextLine[]): TextLine[] {
  const method = lines.findIndex((line) => sectionOf(line) === 'steps')
  return lines.flatMap((line, index) => {
    const next = lines[index + 1]
    const isAboveMethod = method === -1 || index < method
    if (LABEL.test(line.text)) return splitLabelledFoods(line, { next, isAboveMethod })
    return isAboveMethod || isAmount(line) ? splitFoodsFromStep(line, next) : [line]
  })
}

/** Splits "Topping: 1 stick butter" into the name of the part and its foods. */
function splitLabelledFoods(
  line: TextLine,
  { next, isAboveMethod }: { next: TextLine | undefined; isAboveMethod: boolean },
): TextLine[] {
  const [label = '', name = ''] = LABEL.exec(line.text) ?? []
  const food = { ...line, text: line.text.slice(label.length) }
  const foods = splitFoods(food)
  // "Filling: 2 eggs, 200 ml cream, 50 g sugar" below "Method" is a step.
  const isList = isAboveMethod && foods.length >= MIN_FOODS_IN_SENTENCE
  // "Sugar: 2 tbsp" above "Milk: 1 cup" isn't the name of a part.
  const isFirstFood =
    isAmount(food) &&
    /^\p{L}/u.test(readAmount(food.text)?.rest ?? '') &&
    next !== undefined &&
    isAmount(next) &&
    !LABEL.test(next.text) &&
    !isAboutDish(line.text)
  return !line.isItem && (isList || isFirstFood) ? [{ ...line, text: name }, ...foods] : [line]
}

/** Splits "2 tsp. salt. Mix it all." above a step into the food and the first step. */
function splitFoodsFromStep(line: TextLine, next: TextLine | undefined): TextLine[] {
  const isLastFood = next !== undefined && isAmount(line) && !isAmount(next)
  const end = isLastFood ? startOfRemark(line.text) : line.text.length
  if (line.text[end] !== '.') return splitFoods(line)
  const step = { ...line, text: line.text.slice(end + 1).trim() }
  return [...splitFoods({ ...line, text: line.text.slice(0, end) }), step]
}
