import { readAmount } from '@fendles/core/recipes/amounts/readAmount'
import { countKitchenVerbs, hasTemperatureOrTime, isSoldAsFood } from './kitchenWords'
import { FOR_THE, GERMAN_PARTS } from './recipeWords'
import { sectionOf } from './sectionOf'
import { isTyped, type TextLine } from './textLines'

/** Matches "For the sauce", but not "For the sauce, whisk it all." */
const FOR_PART = new RegExp(String.raw`^(?:${FOR_THE})[^\s.,;!]+(?: [^\s.,;!]+){0,3}$`, 'iu')
const FOR_THE_PART = new RegExp(`^(?:${FOR_THE})`, 'iu')

/**
 * Names that always count as a part of a dish. Doesn't match "Tomato sauce", which can be a dish of
 * its own.
 */
const PART = new RegExp(
  `^(?:the )?(?:assembly|base|batter|crumble|crust|dough|dressing|fillings?|frosting|glaze|icing|marinade|sauce|syrup|top(?:pings?)?|to (?:finish|garnish|serve)|${GERMAN_PARTS})(?: ingredients)?:?$`,
  'iu',
)

export const isUpperCase = (text: string) => /\p{Lu}{3}/u.test(text) && text === text.toUpperCase()

export const isForPart = (text: string) => FOR_PART.test(text)

/** True for "For the sauce" and "Frosting", which can have their own ingredients and steps. */
export const isPartOfDish = (text: string) => isForPart(text) || PART.test(text)

/** True for "Frosting" and "For the frosting", but not for "For the party", which can be above a shopping list. */
export const isKnownPart = (text: string) => PART.test(partName(text))

/**
 * Also true for "Butter icing" and "Crumb crust", which nobody eats alone, but not for "Carrot cake with icing".
 * "Tomato sauce" can be a dish of its own.
 */
export const isPartOfCake = (text: string) =>
  isPartOfDish(text) ||
  /^(?!.*\s(?:and|&|in|with|mit|und)\s).*\s(?:crust|filling|frosting|glaze|icing|toppings?|belag|füllung|glasur|guss|streusel):?$/iu.test(
    text,
  )

/** Returns "sauce" for "For the sauce:". */
export const partName = (text: string) =>
  text.replace(/^#+\s*|\s*:$/g, '').replace(FOR_THE_PART, '')

/**
 * Finds lines such as "Levain" and "Dough" between the ingredients that somebody typed. They name the part of the dish that
 * is listed below. "Butter" above an amount can be an ingredient too, so two signs must speak for a name.
 */
export function findPartNames(all: readonly TextLine[]): ReadonlySet<TextLine> {
  const lines = all.filter(({ text }) => text !== '')
  const linesApart = new Set<TextLine | undefined>(all.filter((_, at) => all[at - 1]?.text === ''))
  const foods = lines.map(({ text }) => readAmount(text)?.rest.toLowerCase().split(/[,(]/, 1)[0])
  const firstLines = new Map(foods.map((food, at) => [food, at] as const).reverse())
  // In a list without lower case, "SALT" is an ingredient.
  const hasLowerCase = lines.some(
    ({ text }, at) => foods[at] !== undefined && /\p{Ll}{3}/u.test(text),
  )
  const standsOut = ({ text }: TextLine) => hasLowerCase && isUpperCase(text)
  const mayBeName = (line: TextLine | undefined, at: number) =>
    line !== undefined &&
    !line.isItem &&
    isTyped(line) &&
    sectionOf(line) === null &&
    !/[.!?]|,$/.test(line.text) &&
    foods[at] === undefined &&
    ((foods[at + 1] !== undefined && foods[at + 2] !== undefined) ||
      (linesApart.has(line) && standsOut(line)))
  const signsOf = (line: TextLine, at: number) => [
    !isSoldAsFood(line.text),
    standsOut(line),
    // "Pizza dough"
    isKnownPart(line.text.split(' ').at(-1) ?? ''),
    // "Rice" above "200 g rice"
    foods[at + 1]?.includes(line.text.toLowerCase()),
  ]
  const start = foods.findIndex((food) => food !== undefined) - 1
  const first = mayBeName(lines[start], start) ? lines[start] : undefined
  const beginsWithName = first !== undefined && signsOf(first, start).includes(true)
  const names = lines.filter((line, at) => {
    if (line === first || !mayBeName(line, at)) return false
    // With an empty line between all foods, "Salt and pepper" is as far from the others as "Sauce".
    const isApart = linesApart.has(line) && !linesApart.has(lines[at - 1])
    // Butter for the dough is listed again for the filling.
    const below = foods[at + 1]
    const isListedAgain = below !== undefined && (firstLines.get(below) ?? at) < at
    const signs = [beginsWithName, isApart, isListedAgain, ...signsOf(line, at)]
    return signs.filter(Boolean).length > 1
  })
  // The names of parts begin above the first food.
  return new Set(first && names.length > 0 ? [first, ...names] : names)
}

/** Finds names such as "Crumble" and "Optional glaze" that somebody typed above an amount, between or below the steps. */
export function findPartNamesInSteps(lines: readonly TextLine[]): ReadonlySet<TextLine> {
  const typed = lines.filter((line) => line.text !== '' && isTyped(line))
  const isAmount = (line: TextLine | undefined) =>
    line !== undefined && readAmount(line.text) !== null && isFoodOfPart(line)
  return new Set(
    typed.filter(({ text }, at) => isPartOfCake(partName(text)) && isAmount(typed[at + 1])),
  )
}

/** True for "60 g butter, cut into cubes" and "- salt", but not for "- Rub in the butter". */
export const isFoodOfPart = ({ text, isItem }: TextLine) =>
  !/[.!]$/.test(text) &&
  (readAmount(text) !== null ||
    (isItem && countKitchenVerbs(text) === 0 && !hasTemperatureOrTime(text)))
