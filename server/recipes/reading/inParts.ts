import { foldName } from '@fendles/core/ids/textFolding'
import { cutText } from '@fendles/core/values/cutText'
import type { FoundIngredient, FoundRecipe } from './foundRecipe'
import { FOR_THE } from './recipeWords'

type Dish = Pick<FoundRecipe, 'title' | 'steps'>

const HAS_AMOUNT = /^[^\p{L}\d]*[\d\p{No}]/u
/** "for the pulled pork", of which nobody knows where the name ends. */
const MADE = /\b(?:for|make|prepare) the (\S+)(?: (\S+))?(?: (\S+))?/g
const HEAD = /^([^:]{1,60}):/
const MAX_STEPS_LENGTH = 30_000
/** Not "For the sauce, whisk it all." */
const FOR_PART = new RegExp(String.raw`^(?:${FOR_THE})[^\s.,;!]+(?: [^\s.,;!]+){0,3}$`, 'iu')
const FOR_THE_PART = new RegExp(`^(?:${FOR_THE})`, 'iu')

/** What is no dish of its own, unlike "Tomato sauce". */
const PART =
  /^(?:the )?(?:batter|crumble|crust|dough|dressing|filling|frosting|glaze|icing|marinade|sauce|syrup|topping):?$/iu

/** The ingredients of a list in which "For the sauce:" or "SAUCE" names those that follow. */
export function inParts(lines: readonly string[], dish: Dish): FoundIngredient[] {
  const [only = ''] = lines
  const all = lines.length === 1 ? only.split(/[,;]\s+(?=[\d\p{No}])/u) : lines
  const isLoud = (text: string) => /\p{Lu}{3}/u.test(text) && text === text.toUpperCase()
  const isQuiet = all.some((text) => !isLoud(text))
  const isPart = partFinder(dish)
  const names = all.filter((text, at) => isPart(text) && HAS_AMOUNT.test(all[at + 1] ?? ''))
  // "Chicken" can stand there without an amount, too.
  const parts = new Set(names.length > 1 && names[0] === all[0] ? names : [])
  let group: string | null = null
  return all.flatMap((text) => {
    const isName =
      !HAS_AMOUNT.test(text) &&
      (/^#|:$/.test(text) || isForPart(text) || (isQuiet && isLoud(text)) || parts.has(text))
    if (!isName) return { text, group }
    group = partName(text)
    return []
  })
}

/** "For the sauce" */
export const isForPart = (text: string) => FOR_PART.test(text)

/** Also "Frosting", which can have its own list and its own steps. */
export const isPartOfDish = (text: string) => isForPart(text) || PART.test(text)

/** "Sauce", of "For the sauce:" */
export const partName = (text: string) =>
  text.replace(/^#+\s*|\s*:$/g, '').replace(FOR_THE_PART, '')

/** Whether a text is the name of a part: of the title, or of what "for the sauce" or "Sauce:" begins. */
function partFinder({ title, steps }: Dish): (text: string) => boolean {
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
