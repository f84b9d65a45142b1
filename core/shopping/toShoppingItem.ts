import { recipeAmountHasNumber } from '../recipes/amounts/amountQuestions'
import { onlyDescribes } from '../recipes/amounts/findNameAtEnd'
import { readAmount } from '../recipes/amounts/readAmount'
import { findAmount } from '../recipes/amounts/readIngredient'
import { splitPreparation } from '../recipes/amounts/splitPreparation'
import { wordsOf } from '../recipes/amounts/wordsOf'
import type { Amount, IngredientLine } from '../recipes/records/recordContents'
import { usualAisle } from './aisles'
import { amountInUnit } from './amountInUnit'

/** Words that matter when buying an ingredient, as in "butter, unsalted". */
const IN_SHOPS = new Set(
  `unsalted salted smoked unsmoked boneless skinless boned deveined unwaxed organic ground frozen dried
  tinned canned unsweetened sweetened skimmed wholemeal wholegrain plain raising unbleached instant
  active silken virgin kosher curly leaf grain red green yellow white black brown dark light raw fresh
  whole salt sodium sugar fat gluten dairy range in on off`.split(/\s+/),
)
/** Words that only matter together with others: "peeled and deveined", "skin on", "at least 70%". */
const ACCOMPANYING = new Set(
  `and or very self semi extra peeled at least lean cocoa solids flat long short free low reduced full skin
  bone tail shell`.split(/\s+/),
)

/** Treats "3 garlic cloves" like "3 cloves garlic", so that they share a line on the list. */
const COUNTED_PART = /^(.*\S)\s+(clove|stalk|sprig)s?$/i

/** "Juice of 2 lemons", "abgeriebene Schale einer Zitrone", "le jus d’un citron" */
const PART_OF_FRUIT =
  /^(?:le\s+)?(?:(?:\p{L}+ly\s+)?(?:grated|(?:ab)?geriebene)\s+)?(?:(?:juice|zest|rind|peel|saft|schale|abrieb|jus|zestes?)(?:\s+(?:and|und|et|&|\+)\s+(?:le\s+)?)?){1,2}\s+(?:(?:of|from|von|de)\s+|d['’])?(?=\S)/iu
/** What a cook does with it doesn't matter in a shop: "oil for frying", "salt to taste" */
const USE =
  /\s(?:for\s+(?:(?:deep|shallow)[- ])?(?:brushing|dusting|frying|garnish\w*|greasing|serving|sprinkling|the\s+(?:dish|pan|tin))|to\s+(?:garnish|serve|taste))$/i

/** An amount without a number: "thumb of ginger", "glug of olive oil" */
const SOME_OF = /\p{L}\s+of\s/iu

const PURPOSE = /^(?:for|to|in|into|with|as|at|on|from|if|or|such|like)\s/i

type Bought = Pick<IngredientLine, 'amount'> & { name: string }

/** Returns what to buy for an ingredient, with its amount: "unsalted butter" for "butter, unsalted, melted". */
export function toShoppingItem(written: Bought & { preparation: string | null }): Bought {
  const line = wholeFruit(written) ?? written
  const amount = inShopUnits(line.amount)
  // "(about 4 medium) potatoes" after "1 pound"
  const named = line.name.replace(/^(\([^()]*\))\s+(.+)$/, '$2 $1').replace(USE, '')
  const { name, preparation: preparationInName } = splitPreparation(named)
  const preparation = [preparationInName, line.preparation].filter(Boolean).join(', ')
  const isCounted = amount.value !== null && amount.unit === null && !amount.expression
  const [, whole, part = ''] = (isCounted && COUNTED_PART.exec(name)) || []
  return whole === undefined
    ? { name: nameInShops({ name, amount, preparation }), amount }
    : {
        name: nameInShops({ name: whole, amount, preparation }),
        amount: { ...amount, unit: part.toLowerCase() },
      }
}

/** Shops sell lemons, not "juice of 2 lemons". */
function wholeFruit<Line extends Bought>(line: Line): Line | null {
  const [part = ''] = PART_OF_FRUIT.exec(line.name) ?? []
  const read = part && !line.amount.text ? readAmount(line.name.slice(part.length)) : null
  if (!read || read.amount.value === null) return null
  return { ...line, name: read.rest, amount: { ...read.amount, volumeConvention: null } }
}

/** Shops label in grams, not in "Pfund" and "livres". */
const inShopUnits = (amount: Amount) =>
  (/^(?:Pfund|livre)$/.test(amount.unit ?? '') && amountInUnit(amount, 'g')) || amount

function nameInShops({ name, amount, preparation }: Bought & { preparation: string }) {
  const hasNumber = recipeAmountHasNumber(amount)
  const pieces = preparation.split(/,\s+(?![^(]*\))/)
  const otherThings = pieces.filter((piece) => isOtherThing(piece, { hasNumber }))
  const qualities = pieces
    .filter((piece) => mattersInShops(piece) && !otherThings.includes(piece))
    .map((piece) => piece.trim())
  // Qualities go before the name: "butter, unsalted" becomes "unsalted butter". After a comma they wouldn't count as
  // part of the name, and the line would be merged with plain butter.
  const named = [...qualities, name].join(' ')
  const more = pieces.filter((piece) => /^(?:plus|and)\s[^(]*\d/i.test(piece))
  const others = otherThings.map((piece) => `+ ${piece.trim().replace(/^and\s/i, '')}`)
  return [named, ...more, ...others].join(' ')
}

/**
 * Whether the text after a comma names another thing to buy, as in "2 onions, 3 carrots", but not in "2 onions, 1 red"
 * or "1 lemon, 1 tbsp juice".
 */
function isOtherThing(words: string, { hasNumber }: { hasNumber: boolean }): boolean {
  const [food = ''] = words.split(/\s[–—-]\s/)
  const [, number = '', name = ''] = /^\s*([\d½¼¾⅓⅔][\d\s.,/½¼¾⅓⅔–-]*)?(.*)$/.exec(food) ?? []
  const hasAmount = number !== '' || findAmount(food.trim()) !== null || SOME_OF.test(food)
  if (PURPOSE.test(name) || (hasNumber && !hasAmount)) return false
  if (/\b(?:juice|zest)\b/i.test(name)) return false
  const isCounted = number !== '' && readAmount(words)?.amount.unit === null
  return usualAisle({ name, unit: null }) !== null || ((isCounted || !hasNumber) && mayBeFood(name))
}

/**
 * People write several foods in a line: "sale, pepe, olio", "1 cebolla, 2 zanahorias". We only know in a few languages
 * what is done to a food, as in "Petersilie, gehackt". An odd line such as "prezzemolo + tritato" is better than a missing
 * food.
 */
const mayBeFood = (words: string) =>
  /^\p{L}/u.test(words) &&
  !onlyDescribes(words) &&
  !mattersInShops(words) &&
  !/(?:\p{L}ed|cut|(?<!\p{L})ge\p{L}+t)(?!\p{L})/iu.test(words)

function mattersInShops(words: string): boolean {
  const all = wordsOf(words).filter((word) => !ACCOMPANYING.has(word))
  const isPercentage = /\d\s?%/.test(words)
  return (
    all.length > 0 &&
    all.every((word) => IN_SHOPS.has(word) || (isPercentage && /^\d+$/.test(word)))
  )
}
