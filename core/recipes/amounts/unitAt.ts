import { recipeLeadingCountWord, recipeUnitWord } from './countWords'
import { measureKind, recipeUnitName } from './recipeUnits'
import { foreignSpoonAt } from './spoonWords'

/** Its unit as recipes write it behind a number, with the stop of "oz." */
const UNIT =
  /^(?:\s*[-–])?\s*(fl(?:uid|\.)?\s*(?:oz|ounces?)|["″”]|\p{L}+)(?:\.|(?![\p{L}\p{N}]))/iu

/** American cooks tell their spoons apart by the size of the letter. */
const LETTER_SPOONS: ReadonlyMap<string, string> = new Map([
  ['T', 'tbsp'],
  ['t', 'tsp'],
])

/** Units of weight, volume and length, and words such as "cloves". */
export function unitAt(text: string): { unit: string; written: string; rest: string } | null {
  const spoon = foreignSpoonAt(text)
  if (spoon) {
    const { written, length } = spoon
    return { unit: written, written, rest: text.slice(length) }
  }
  // Portuguese coffee and dessert spoons, and French "c.c.", are no cups.
  if (/^\s*c\.?\s*(?:c\.|(?:de\s)?(?:café|sobremesa)\s)/iu.test(text)) return null
  const [whole = '', letters = ''] = UNIT.exec(text) ?? []
  const word = LETTER_SPOONS.get(letters) ?? letters
  if (isMeasure(word)) {
    return { unit: recipeUnitName(word), written: word, rest: text.slice(whole.length) }
  }
  const counted = recipeLeadingCountWord(text)
  if (!counted) return null
  const unit = recipeUnitWord(counted.word.toLowerCase(), 1)
  const rest = text.slice(text.indexOf(counted.word) + counted.word.length).replace(/^\./, '')
  return { unit, written: counted.word, rest }
}

/** Of weight, volume or length, and no word such as "clove". */
export function isMeasure(word: string | null | undefined): boolean {
  const kind = measureKind(word)
  return kind !== undefined && kind !== 'temperature'
}
