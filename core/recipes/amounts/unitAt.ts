import { pluralizeUnit, splitLeadingUnit } from './countedUnits'
import { foreignMeasureAt } from './foreignMeasures'
import { measureKind, recipeUnitName } from './recipeUnits'

/** A unit after a number, including the full stop of "oz." */
const UNIT =
  /^(?:\s*[-–])?\s*(fl(?:uid|\.)?\s*(?:oz|ounces?)|["″”]|\p{L}+)(?:\.|(?![\p{L}\p{N}]))/iu

/** Americans abbreviate tablespoon as "T" and teaspoon as "t". */
const LETTER_SPOONS: ReadonlyMap<string, string> = new Map([
  ['T', 'tbsp'],
  ['t', 'tsp'],
])

/** Reads a unit of weight, volume or length, or a word such as "cloves", at the start of a text. */
export function unitAt(text: string): { unit: string; written: string; rest: string } | null {
  const foreign = foreignMeasureAt(text)
  if (foreign) {
    const { written, length } = foreign
    return { unit: written, written, rest: text.slice(length) }
  }
  // "c." means "cup", but "c. de café", "c. de sobremesa" and "c.c." are Portuguese and French
  // spoons. They stay in the ingredient's name.
  if (/^\s*c\.?\s*(?:c\.|(?:de\s)?(?:café|sobremesa)\s)/iu.test(text)) return null
  const [whole = '', letters = ''] = UNIT.exec(text) ?? []
  // The "T" of "T-bone steaks" isn't a tablespoon.
  const isPartOfWord = /^-\p{L}/u.test(text.slice(whole.length))
  const word = (!isPartOfWord && LETTER_SPOONS.get(letters)) || letters
  if (isMeasure(word)) {
    return { unit: recipeUnitName(word), written: word, rest: text.slice(whole.length) }
  }
  const counted = splitLeadingUnit(text)
  if (!counted) return null
  const unit = pluralizeUnit(counted.word.toLowerCase(), 1)
  const rest = text.slice(text.indexOf(counted.word) + counted.word.length).replace(/^\./, '')
  return { unit, written: counted.word, rest }
}

/** True for units of weight, volume and length, but not for words such as "clove". */
export function isMeasure(word: string | null | undefined): boolean {
  const kind = measureKind(word)
  return kind !== undefined && kind !== 'temperature'
}
