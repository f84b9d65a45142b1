import { collapseWhitespace } from '@fendles/core/ids/textFolding'
import { isCountedFood } from '@fendles/core/recipes/amounts/countedUnits'
import { nameBefore } from '@fendles/core/recipes/amounts/findNameAtEnd'
import { readAmount } from '@fendles/core/recipes/amounts/readAmount'
import { measureKind } from '@fendles/core/recipes/amounts/recipeUnits'
import { SPELLED_COUNTS } from '@fendles/core/recipes/amounts/spelledNumbers'
import { TIME_UNIT } from './recipeWords'

/** "2 cups", "½ lb.", "one can", "a pinch", "half a carrot", but not "220C", "5 min", the "5" of "1.5" or the "2" of "step 2" */
const NUMBER = new RegExp(
  String.raw`(?<![\p{L}\p{N}.,/:°–-]|\d\s|(?<!\p{L})(?:at|bei|no\.|step) )(?!\d{3}\s?[CF](?!\p{L})|[\d\s½–-]+${TIME_UNIT})(?:[\d½¼¾⅓⅔]|(?:${SPELLED_COUNTS}|half|an?|eine?n?|une?)\s)`,
  'giu',
)
/** Where the name of a food ends within a sentence */
const NAME_END = new RegExp(
  [
    String.raw`[,;:()–—+&…]|\.(?!\s*\p{Ll})|-(?=[\s-])|\s(?=\d|(?:${SPELLED_COUNTS})\s)`,
    String.raw`(?:^|\s)(?:about|and|at|cut|each|every|for|from|if|in|into|mixed|on|onto|or|over|per|that|the|then|til|till|to|together|until|well|which|while|with|auf|dazu|in|mit|oder|und|zu|avec|dans|et|ou|puis|sur)(?!\p{L})`,
  ].join('|'),
  'u',
)
/** "1 cup of the milk", "2 cups hot mixture", "a 2 qt. pan", "3 cups boiling water" */
const NO_FOOD =
  /^(?:-|(?:not|can be|the|remaining|rest|more|this|above|der|des|vom|du)(?!\p{L}))|(?<!\p{L})(?:mixture|batter|dough|time|pans?|dish|bowl|pot|oven|mou?ld|steel|tin|jar|plate|sheets?|foil|paper|(?:wine)?glass(?:es)?|liquid|pieces|strips|halves|parts|balls|turkey|rolls?|wasser|masse|teigs?|form|schüssel|topf|pfanne|eau)$|(?<!\p{L})water(?!\p{L}| chestnut)/iu
/** "Makes 20 rolls", "Can add 1 can of corn", "For a 10 lb. turkey" */
const NO_INGREDIENT =
  /(?<!\p{L})(?:makes|serves|yields?|variations?|(?:can|could|may)(?: also)? (?:add|use)|for an?)(?!\p{L})[^.]{0,40}$/iu
/** The end of an instruction: "2 Eier trennen", "100 g Butter schaumig rühren", "50 g flour evenly" */
const HOW = /(?<=\p{Lu}\p{Ll}+)(?:\s\p{Ll}+)*\s(?!chicken)\p{Ll}+e[lr]?n$|\s\p{Ll}{4,}ly$/u
const MAX_FOODS = 40
/** Amounts and names beyond this length aren't read, because somebody may send endless sentences. */
const MAX_LENGTH = 80

/** Finds the foods in a step with their amounts: "1 lb. beef" in "Brown 1 lb. beef", "2 eggs" in "Boil 2 eggs first" */
export function foodsInStep(written: string): string[] {
  // "1 cup frozen (or fresh) peas", "3 heaping tbsp flour"
  const step = written.replace(/ \([^()\d]*\)| heap(?:ed|ing)(?= )/g, '')
  const foods: string[] = []
  let end = 0
  for (const { index } of step.matchAll(NUMBER).take(MAX_FOODS)) {
    if (index < end) continue
    const text = step.slice(index, index + MAX_LENGTH)
    // "An onion" is only an amount without the rest of its sentence.
    const read = readAmount(text) ?? readAmount(nameBefore(text, NAME_END))
    const rest = (read?.rest ?? '').trimStart()
    const all = nameBefore(rest, NAME_END).trim().replace(HOW, '').split(' ')
    const { unit, text: amount } = read?.amount ?? { unit: null, text: '' }
    const length = unit === null ? all.findLastIndex(isCountedFood) + 1 : all.length
    const name = all.slice(0, length).join(' ')
    const isOther =
      ['length', 'temperature'].includes(measureKind(unit) ?? '') ||
      rest.search(NAME_END) === 0 ||
      NO_FOOD.test(name) ||
      // "A cookie sheet", "a jelly roll pan"
      NO_FOOD.test(all.slice(0, length + 1).join(' ')) ||
      NO_INGREDIENT.test(step.slice(Math.max(0, index - MAX_LENGTH), index))
    if (!/^[^.(]*\p{L}{3}[^.(]*$/u.test(name) || isOther) continue
    foods.push(`${amount} ${collapseWhitespace(name)}`)
    end = step.indexOf(name, index) + name.length
  }
  return foods
}
