import { type FendleId, idFrom } from '@fendles/core/ids/recordId'

/** How often each fendle uses a word in its name, its description and its notes. */
export type WordUse = ReadonlyMap<FendleId, number>

/** The path to each fendle that a note may be filed on, beginning with the outermost fendle. */
export type FendlePaths = Pick<ReadonlyMap<FendleId, readonly FendleId[]>, 'get'>

/**
 * Stands for the Inbox in `FendlePaths`. The Inbox competes with the fendles, so that a note stays there if similar notes
 * did.
 */
export const INBOX: FendleId = idFrom('')

type Question = {
  /** One entry for each relevant word of the note. The entry is empty if no fendle uses the word yet. */
  words: readonly WordUse[]
  /** From `usualShares`. Passed in, because computing them again for each note would be slow. */
  shares: WordUse
  paths: FendlePaths
}

type Guess = { fendleId: FendleId; confidence: number }

/**
 * This value, the next one and `MIN_LEAD` were tuned by filing each note of the sample library and of five notebooks
 * again, and then the notes of one notebook in another, where they belong nowhere. When in doubt, a note goes to the
 * Inbox, because a wrong fendle does more harm.
 */
const MIN_SCORE = 0.13
const CHANCE_DAMPING = 3
/**
 * A note about something new fits several fendles equally badly. A recipe saved in a library about programming would
 * otherwise be filed on one of its fendles.
 */
const MIN_LEAD = 0.06
/** Added to the number of notes, so that fendle sizes matter less in libraries with few notes. */
const SMALL_LIBRARY_SIZE = 20
/**
 * A fendle is chosen within its parent only if its score is this many times that of the next one. Otherwise, a list that
 * names several of them would go to the one with the longest name.
 */
const MIN_LEAD_RATIO = 2

/**
 * Finds the fendle whose notes are most similar to a new one. Starts at the top level, because a word such as "flour"
 * is frequent in "Kitchen" as a whole but rare in each fendle inside it.
 */
export function findBestFendle({ words, shares, paths }: Question): Guess | null {
  function rank(depth: number, branch?: FendleId) {
    const targetOf = (id: FendleId) => {
      const path = paths.get(id)
      if (!path || (branch && path[depth - 1] !== branch)) return undefined
      // Notes on the branch itself, not on a fendle inside it, count for the branch.
      return path[depth] ?? branch
    }
    const scores = new Map<FendleId, number>()
    for (const use of words) {
      const uses = sumByTarget(use, targetOf)
      const all = sum(uses)
      for (const [target, count] of uses) {
        // Below the top level, subtract nothing, because most notes do belong in the larger fendles.
        const usual = branch ? 0 : (shares.get(target) ?? 0)
        // Two notes can share a word by chance. From the third note on, the word counts almost fully.
        const gain = (count / all - usual) * (all ** 2 / (all ** 2 + CHANCE_DAMPING))
        if (gain > 0) scores.set(target, (scores.get(target) ?? 0) + gain)
      }
    }
    return [...scores].sort(([, a], [, b]) => b - a)
  }

  const [best, second] = rank(0)
  // In a long text, more words match by chance.
  if (!best || best[0] === INBOX || best[1] / words.length < MIN_SCORE) return null
  const lead = (best[1] - (second?.[1] ?? 0)) / words.length
  if (lead < MIN_LEAD) return null
  // The same lead is more certain in a long text than in a few words.
  const confidence = Math.min(0.95, 0.5 + (lead * Math.sqrt(words.length)) / 4)

  let [fendleId] = best
  for (let depth = 1; ; depth++) {
    const [inner, next] = rank(depth, fendleId)
    const isClear = inner && inner[1] >= MIN_LEAD_RATIO * (next?.[1] ?? 0)
    if (!isClear || inner[0] === fendleId) return { fendleId, confidence }
    fendleId = inner[0]
  }
}

type LibrarySize = Record<'noteCounts' | 'wordCounts', WordUse>

/**
 * The share of a word's uses to expect on each top-level fendle if the word says nothing about where a note belongs. A
 * fendle with a third of the library's text has about a third of the uses of any word. Counting notes instead would draw
 * most notes to the fendle with the longest articles.
 */
export function usualShares({ noteCounts, wordCounts }: LibrarySize, paths: FendlePaths): WordUse {
  const topLevelOf = (id: FendleId) => paths.get(id)?.[0]
  const noteCount = sum(sumByTarget(noteCounts, topLevelOf))
  const byTopLevel = sumByTarget(wordCounts, topLevelOf)
  const total = sum(byTopLevel) * (1 + SMALL_LIBRARY_SIZE / noteCount)
  return new Map([...byTopLevel].map(([id, count]) => [id, count / total]))
}

function sumByTarget(uses: WordUse, targetOf: (fendleId: FendleId) => FendleId | undefined) {
  const sums = new Map<FendleId, number>()
  for (const [fendleId, count] of uses) {
    const target = targetOf(fendleId)
    if (target !== undefined) sums.set(target, (sums.get(target) ?? 0) + count)
  }
  return sums
}

function sum(uses: WordUse): number {
  return [...uses.values()].reduce((total, count) => total + count, 0)
}

const MAX_CANDIDATES = 10

export function likelyFendles(words: readonly WordUse[]): FendleId[] {
  const shares = new Map<FendleId, number>()
  for (const uses of words) {
    const all = sum(uses)
    for (const [id, count] of uses) shares.set(id, (shares.get(id) ?? 0) + count / all)
  }
  const ranked = [...shares].sort(([, a], [, b]) => b - a)
  return ranked.slice(0, MAX_CANDIDATES).map(([id]) => id)
}
