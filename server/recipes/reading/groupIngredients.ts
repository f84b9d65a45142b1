import { foldName } from '@fendles/core/ids/textFolding'
import { cutText } from '@fendles/core/values/cutText'
import type { FoundIngredient, FoundRecipe } from './foundRecipe'
import { isSoldAsFood } from './kitchenWords'
import { FOR_THE, GERMAN_PARTS } from './recipeWords'

type Dish = Pick<FoundRecipe, 'title' | 'steps'>

const HAS_AMOUNT = /^[^\p{L}\d]*[\d\p{No}]/u
/** Finds up to three words that may name a part of the dish, as in "for the pulled pork". */
const MADE = /\b(?:for|make|prepare) the (\S+)(?: (\S+))?(?: (\S+))?/g
const HEAD = /^([^:]{1,60}):/
const MAX_STEPS_LENGTH = 30_000
/** Matches "For the sauce", but not "For the sauce, whisk it all." */
const FOR_PART = new RegExp(String.raw`^(?:${FOR_THE})[^\s.,;!]+(?: [^\s.,;!]+){0,3}$`, 'iu')
const FOR_THE_PART = new RegExp(`^(?:${FOR_THE})`, 'iu')

/**
 * Names that always count as a part of a dish. Doesn't match "Tomato sauce", which can be a dish of
 * its own.
 */
const PART = new RegExp(
  `^(?:the )?(?:base|batter|crumble|crust|dough|dressing|fillings?|frosting|glaze|icing|marinade|sauce|syrup|top(?:pings?)?|to (?:finish|garnish|serve)|${GERMAN_PARTS}):?$`,
  'iu',
)

/** Groups a list of ingredients under the lines that name a part, such as "For the sauce:" or "SAUCE". */
export function groupIngredients(lines: readonly string[], dish: Dish): FoundIngredient[] {
  const [only = ''] = lines
  const all = lines.length === 1 ? only.split(/[,;]\s+(?=[\d\p{No}])/u) : lines
  const hasLowerCase = all.some((text) => !isUpperCase(text))
  const isPart = createPartCheck(dish)
  const names = all.filter((text, index) => isPart(text) && HAS_AMOUNT.test(all[index + 1] ?? ''))
  // "Chicken" may be the name of a part, or an ingredient without an amount. So such lines only
  // count as names if there are several of them, and the list begins with one.
  const parts = new Set(names.length > 1 && names[0] === all[0] ? names : [])
  let group: string | null = null
  return all.flatMap((text) => {
    const isName =
      !HAS_AMOUNT.test(text) &&
      (/^#|:$/.test(text) ||
        isForPart(text) ||
        (hasLowerCase && isUpperCase(text)) ||
        parts.has(text))
    if (!isName) return { text, group }
    group = partName(text)
    return []
  })
}

export const isUpperCase = (text: string) => /\p{Lu}{3}/u.test(text) && text === text.toUpperCase()

export const isForPart = (text: string) => FOR_PART.test(text)

/** True for "For the sauce" and "Frosting", which can have their own ingredients and steps. */
export const isPartOfDish = (text: string) => isForPart(text) || PART.test(text)

/** True for "Frosting" and "For the frosting", but not for "For the party", which can be above a shopping list. */
export const isKnownPart = (text: string) => PART.test(partName(text))

/**
 * Two signs that a line names a part. "Dashi" isn't known as a food, and "Soy sauce" ends like a part, so one of them may
 * not be enough.
 */
export const signsOfPart = (text: string): readonly boolean[] => [
  !isSoldAsFood(text),
  isKnownPart(text.split(' ').at(-1) ?? ''),
]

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

/** The name of a part can be in the dish's title, after "for the" in its steps, or before a step's colon. */
function createPartCheck({ title, steps }: Dish): (text: string) => boolean {
  const dish = foldName(title ?? '')
  const words = foldName(cutText(steps.join(' '), MAX_STEPS_LENGTH))
  const names = new Set(['remaining ingredients'])
  for (const [, ...said] of words.matchAll(MADE)) {
    const name = said.filter(Boolean)
    for (const end of name.keys()) names.add(name.slice(0, end + 1).join(' '))
  }
  for (const step of steps) names.add(foldName(HEAD.exec(step)?.[1] ?? ''))
  return (text) => {
    const name = foldName(text)
    if (name === '' || HAS_AMOUNT.test(text) || name === dish) return false
    return names.has(name) || ` ${dish} `.includes(` ${name} `)
  }
}
