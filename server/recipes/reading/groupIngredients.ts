import { foldName } from '@fendles/core/ids/textFolding'
import { cutText } from '@fendles/core/values/cutText'
import type { FoundIngredient, FoundRecipe } from './foundRecipe'
import { isForPart, isUpperCase, partName } from './partNames'

type Dish = Pick<FoundRecipe, 'title' | 'steps'>

const HAS_AMOUNT = /^[^\p{L}\d]*[\d\p{No}]/u
/** Finds up to three words that may name a part of the dish, as in "for the pulled pork". */
const MADE = /\b(?:for|make|prepare) the (\S+)(?: (\S+))?(?: (\S+))?/g
const HEAD = /^([^:]{1,60}):/
const MAX_STEPS_LENGTH = 30_000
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
