import type { FendleId } from '@fendles/core/ids/recordId'

/** How much the notes of each fendle use a word. */
export type WordUse = ReadonlyMap<FendleId, number>

/** The fendles from the top down to each one that a note may go to. */
export type FendlePaths = Pick<ReadonlyMap<FendleId, readonly FendleId[]>, 'get'>

type Question = {
  /** One for each telling word of the note, empty where no other note has it. */
  words: readonly WordUse[]
  /** From `heldOutermost`, which goes through the whole library and is the same for all notes. */
  held: WordUse
  paths: FendlePaths
}

type Guess = { fendleId: FendleId; confidence: number }

/**
 * These three were found by leaving out each note of the sample library in turn. Few may go wrong:
 * a note that stays in the Inbox is no harm, a silly place is.
 */
const MIN_SCORE = 0.31
const CHANCE = 2
const LENGTH_POWER = 0.6
/** A library needs so many notes before the size of its fendles says much. */
const FEW_NOTES = 20
/** An inner fendle has to stand out so far from the others around it. */
const CLEARLY = 1.3

/**
 * The fendle whose notes say the same as a new one. It is looked for from the top: all that lies in
 * "Kitchen" together knows "flour", of which each fendle inside has a note or two.
 */
export function bestFendle({ words, held, paths }: Question): Guess | null {
  const total = FEW_NOTES + sum(held)
  function rank(depth: number, branch?: FendleId) {
    const targetOf = (id: FendleId) => {
      const path = paths.get(id)
      if (!path || (branch && path[depth - 1] !== branch)) return undefined
      return path[depth] ?? branch
    }
    const scores = new Map<FendleId, number>()
    for (const use of words) {
      const uses = gather(use, targetOf)
      const all = sum(uses)
      for (const [target, count] of uses) {
        // Large fendles have a little of every word. Inside a branch, most notes do go to them.
        const usual = branch ? 0 : (held.get(target) ?? 0) / total
        // Two notes can share one word by chance. A third one makes it a subject.
        const gain = (count / all - usual) * (all ** 2 / (all ** 2 + CHANCE))
        if (gain > 0) scores.set(target, (scores.get(target) ?? 0) + gain)
      }
    }
    return [...scores].sort(([, a], [, b]) => b - a)
  }

  const [best, second] = rank(0)
  // The longer a text, the more of its words are shared by chance.
  const scale = words.length ** LENGTH_POWER
  if (!best || best[1] / scale < MIN_SCORE) return null
  const lead = (best[1] - (second?.[1] ?? 0)) / scale
  const confidence = Math.min(0.95, 0.5 + lead / 2)

  let [fendleId] = best
  for (let depth = 1; ; depth++) {
    const [inner, next] = rank(depth, fendleId)
    const isClear = inner && inner[1] >= CLEARLY * (next?.[1] ?? 0)
    if (!isClear || inner[0] === fendleId) return { fendleId, confidence }
    fendleId = inner[0]
  }
}

/** How much lies in each of the outermost fendles, by what each fendle holds itself. */
export function heldOutermost(notes: WordUse, paths: FendlePaths): WordUse {
  return gather(notes, (id) => paths.get(id)?.[0])
}

function gather(uses: WordUse, targetOf: (fendleId: FendleId) => FendleId | undefined) {
  const gathered = new Map<FendleId, number>()
  for (const [fendleId, count] of uses) {
    const target = targetOf(fendleId)
    if (target !== undefined) gathered.set(target, (gathered.get(target) ?? 0) + count)
  }
  return gathered
}

function sum(uses: WordUse): number {
  return [...uses.values()].reduce((total, count) => total + count, 0)
}

const MAX_CANDIDATES = 10

/** Where a note may belong at all, the likeliest first. */
export function likelyFendles(words: readonly WordUse[]): FendleId[] {
  const shares = new Map<FendleId, number>()
  for (const uses of words) {
    const all = sum(uses)
    for (const [id, count] of uses) shares.set(id, (shares.get(id) ?? 0) + count / all)
  }
  const ranked = [...shares].sort(([, a], [, b]) => b - a)
  return ranked.slice(0, MAX_CANDIDATES).map(([id]) => id)
}
