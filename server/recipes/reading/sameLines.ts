import { foldName } from '@fendles/core/ids/textFolding'
import type { CarryEntry, IngredientLine } from '@fendles/core/recipes/records/recordContents'
import { isWithinOneEdit } from '@fendles/core/values/isWithinOneEdit'

type Reason = NonNullable<CarryEntry['reason']>

/** Two lines can match if they have at least this share of their words in common. */
const MIN_LIKENESS = 0.5
/** If the second-best match is closer than this to the best, the match is unclear. */
const MIN_LEAD = 0.1
/**
 * An old line was split if several new lines each have at least this share of their words in common
 * with it. For example, "Fry onions and add stock" has become "Fry onions" and "Add stock".
 */
const MIN_SHARED_PART = 0.75

type Matches = {
  /** For each new line, the id of the old line that it matches, or null. */
  ids: (string | null)[]
  /** Why an old line has no match, by its id. */
  reasons: Map<string, Reason>
}

/** An ingredient, step or tool. Only ingredients have an amount. */
type Line = { text: string } | Omit<IngredientLine, 'id'>

export function matchLines(
  before: readonly (Line & { id: string | null })[],
  after: readonly Line[],
): Matches {
  const ids: (string | null)[] = after.map(() => null)
  const texts = after.map(({ text }) => foldName(text))
  const matchEqual = (lines: typeof oldLines, wordingOf: (line: Line) => string) => {
    const wordings = after.map((line) => foldName(wordingOf(line)))
    return lines.filter(({ id, line }) => {
      const wording = foldName(wordingOf(line))
      const same = wordings.findIndex((one, index) => one === wording && ids[index] === null)
      if (same !== -1) ids[same] = id
      return same === -1
    })
  }
  const oldLines = before.flatMap((line) => (line.id ? [{ id: line.id, line }] : []))
  // A recipe can list butter twice, for the dough and for the tin. Their amounts tell them apart.
  const changed = matchEqual(matchEqual(oldLines, wordsOf), ({ text }) => text)

  const reasons = new Map<string, Reason>()
  const words = texts.map((text) => new Set(text.split(' ')))
  for (const { id, line } of changed) {
    const text = foldName(line.text)
    const oldWords = new Set(text.split(' '))
    const free = words.flatMap((newWords, index) => {
      const common = oldWords.intersection(newWords).size
      const now = texts[index] ?? ''
      // A newer parser may have split the amount from the name: "c. à soupe huile" has become "huile". Or the person
      // has corrected a typo, or "1 onion" to "2 onions". Shorter words are other foods: "盐" is salt, "糖" sugar.
      const isSame = text.endsWith(` ${now}`) || (now.length > 2 && isWithinOneEdit(text, now))
      const likeness = Math.max(
        common / (oldWords.size + newWords.size - common),
        isSame ? MIN_LIKENESS : 0,
      )
      return ids[index] === null ? [{ index, likeness, sharedPart: common / newWords.size }] : []
    })
    const [best, second] = free.toSorted((a, b) => b.likeness - a.likeness)
    const parts = free.filter(({ sharedPart }) => sharedPart >= MIN_SHARED_PART)
    if (parts.length > 1) reasons.set(id, 'step_split')
    else if (!best || best.likeness < MIN_LIKENESS) reasons.set(id, 'line_gone')
    else if (second && best.likeness - second.likeness < MIN_LEAD) reasons.set(id, 'unclear')
    else ids[best.index] = id
  }
  return { ids, reasons }
}

/** The words of a line in their order, however they are split into amount, name and preparation. */
export function wordsOf(line: Line): string {
  if (!('amount' in line)) return line.text
  const { group, amount, text, preparation, optional } = line
  const words = [group, amount.text, text, preparation, optional].join(' ')
  return words.replace(/(?:,?\s|[()])+/g, ' ').trim()
}
