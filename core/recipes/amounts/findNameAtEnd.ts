import { withoutPluralEnding } from './plainWords'
import { wordsOf } from './wordsOf'

/** Words that say how a food is bought or cut, without making it another food. */
const DESCRIBING = wordSet(`
  fresh freshly large small medium big ripe raw chopped diced sliced minced grated crushed peeled ground
  organic good quality extra virgin plain softened melted cold warm room temperature boneless skinless free
  range baby thin thick firm soft lean fine finely rough roughly coarse coarsely flat leaf all purpose
  uncooked frozen toasted roasted shelled pitted halved quartered cubed shredded packed heaped handful pinch
  thinly of a an the about dark light low sodium skin on strong thumb size sized canned tinned old stale dry
  temp kalt weich zimmerwarm`)

/** Words after a food that name a part of it. */
const PARTS = wordSet(`
  clove leaf sprig stalk stem floret root bulb wedge slice fillet piece chunk strip cube head bunch half flake
  kernel`)

/** Parts that aren't the same food as the whole: chicken legs have more fat than other chicken. */
const CUTS = wordSet('breast thigh leg wing')

/** No known name has more words. Without a limit, a long line would take minutes. */
const MAX_WORDS = 8

const NAME_ENDS = /[,;(]|\s(?:or|for|to|plus|with|in|from|such)\s/i

/** Adjectives after which a comma doesn't end the name: "Boneless, skinless thighs", "bone-in" and "roasted" */
const IS_ADJECTIVE = /(?:^(?:hot|long|whole|and|or)|less|^[^-]+-\p{L}{2,3}|(?<!e)ed)$/iu

/** Whether a name that begins with these words continues after the next comma. */
export function nameContinues(words: string): boolean {
  const all = words.split(/[\s,;]+|\p{L}+ly\s+/u).filter(Boolean)
  return all.length > 0 && all.every((word) => IS_ADJECTIVE.test(word) || onlyDescribes(word))
}

/** The text before the first match of `ends` that really ends the name. */
export function nameBefore(line: string, ends: RegExp): string {
  const all = [...line.matchAll(new RegExp(ends, `${ends.flags}g`))]
  const end = all.find(({ index }, at) => !nameContinues(line.slice(all[at - 1]?.index, index)))
  return line.slice(0, end?.index)
}

function wordSet(words: string): ReadonlySet<string> {
  return new Set(words.trim().split(/\s+/))
}

/** "Cherry tomatoes" becomes "cherry tomato". */
export function plainName(name: string): string {
  return wordsOf(name)
    .map((word) => withoutPluralEnding(word.replace(/^(hal|lea)ves$/, '$1f')))
    .join(' ')
}

export function onlyDescribes(words: string): boolean {
  return wordsOf(words).every((word) => DESCRIBING.has(word))
}

/** Expects a word of a `plainName`. */
export function isPartOfFood(word: string): boolean {
  return PARTS.has(word) || CUTS.has(word)
}

/**
 * Finds the food or tool that a line names. English puts it last, so the longest name at the end of the line wins:
 * "peanut butter" isn't butter. `isExact` is false if the words before the name could make it another food.
 */
export function findNameAtEnd<Named>(
  line: string,
  names: ReadonlyMap<string, Named>,
): { named: Named; isExact: boolean } | null {
  const words = plainName(nameBefore(line, NAME_ENDS)).split(' ')
  while (words.length > 0) {
    for (let index = Math.max(0, words.length - MAX_WORDS); index < words.length; index++) {
      const named = names.get(words.slice(index).join(' '))
      if (named === undefined) continue
      return { named, isExact: words.slice(0, index).every((word) => DESCRIBING.has(word)) }
    }
    const last = words.pop() ?? ''
    // "Mince 500g", "nappies size 4"
    const isNumber = /^\d/.test(last)
    if (!isNumber && !PARTS.has(last) && !DESCRIBING.has(last)) return null
  }
  return null
}
