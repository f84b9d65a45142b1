import { withoutPluralEnding } from './plainWords'
import { wordsOf } from './wordsOf'

/** Say how it is bought or cut, and leave it the same food. */
const DESCRIBING = wordSet(`
  fresh freshly large small medium big ripe raw chopped diced sliced minced grated crushed peeled ground
  organic good quality extra virgin plain softened melted cold warm room temperature boneless skinless free
  range baby thin thick firm soft lean fine finely rough roughly coarse coarsely flat leaf all purpose
  uncooked frozen toasted roasted shelled pitted halved quartered cubed shredded packed heaped handful pinch
  thinly of a an the about dark light low sodium skin on strong thumb sized canned tinned old stale dry`)

/** Stand behind a food and name a part of it. */
const PARTS = wordSet(`
  clove leaf sprig stalk floret root bulb wedge slice fillet piece chunk strip cube head bunch half flake`)

/** No name that anybody looks up has more words. Without a limit, a long line takes minutes. */
const MAX_WORDS = 8

const NAME_ENDS = /[,;(]|\s(?:or|for|to|plus|with|in|from|such)\s/i

/** "Boneless, skinless chicken thighs": not every comma ends the name. */
const GOES_ON =
  /^(?:(?:\p{L}+less|large|small|medium|big|fresh|dried|ripe|raw|whole|cold|warm|hot|thick|thin|good|firm|lean|free-range|organic|sized?)\s*)+$/iu

/** Whether a name that begins with these words goes on behind their comma. */
export function nameGoesOn(words: string): boolean {
  return GOES_ON.test(words.trim())
}

/** The words up to the first of these ends of a name, or up to a later one where it goes on. */
export function nameBefore(line: string, ends: RegExp): string {
  const pieces = line.split(ends)
  const last = pieces.findIndex((piece) => !nameGoesOn(piece))
  return pieces.slice(0, last + 1).join(' ') || line
}

function wordSet(words: string): ReadonlySet<string> {
  return new Set(words.trim().split(/\s+/))
}

/** A name as it is looked up: "Cherry tomatoes" is "cherry tomato". */
export function plainName(name: string): string {
  return wordsOf(name)
    .map((word) => (word === 'leaves' ? 'leaf' : withoutPluralEnding(word)))
    .join(' ')
}

/** Whether words leave a food the same, as in "onions, finely sliced". */
export function onlyDescribes(words: string): boolean {
  return wordsOf(words).every((word) => DESCRIBING.has(word))
}

/**
 * What a line of a recipe names. English says it last, so the longest name at the end of the line counts:
 * "peanut butter" is no butter. `isExact` is false if words before it may make something else of it.
 */
export function namedBy<Named>(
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
    if (!PARTS.has(last) && !DESCRIBING.has(last)) return null
  }
  return null
}
