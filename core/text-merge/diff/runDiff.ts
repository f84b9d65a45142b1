import { at, intAt } from '../../values/at'
import { heaviestChain, longestChain } from './anchorChains'
import { shareBudget, type WorkBudget, workBudget } from './workBudget'

/** A changed range: the old elements aFrom..aTo were replaced by the new elements bFrom..bTo. */
export type Run = { aFrom: number; aTo: number; bFrom: number; bTo: number }

export function diffLines(oldLines: readonly string[], newLines: readonly string[]): Run[] {
  const [a, b] = sharedIds(oldLines, newLines)
  return diffRunsCoarse(a, b, workBudget())
}

/** The shortest diff. If the budget runs out, falls back to `anchoredRuns`, then to one run for all changes. */
export function diffRunsCoarse(
  a: Int32Array,
  b: Int32Array,
  budget: WorkBudget,
  { anchors = true } = {},
): Run[] {
  const half = Math.floor(budget.steps / 2)
  const search = { steps: half }
  const runs = diffRuns(a, b, search)
  budget.steps = Math.max(0, budget.steps - (half - search.steps))
  return runs ?? (anchors ? anchoredRuns(a, b, budget) : null) ?? blockRun(a, b)
}

/** The shortest diff, or null if the budget runs out first. */
export function diffRuns(a: Int32Array, b: Int32Array, budget: WorkBudget): Run[] | null {
  const [block] = blockRun(a, b)
  if (!block) return []
  const oldCount = block.aTo - block.aFrom
  const newCount = block.bTo - block.bFrom
  const needsNoSearch = oldCount === 0 || newCount === 0 || (oldCount === 1 && newCount === 1)
  return needsNoSearch ? [block] : searchRuns(a, b, block, budget)
}

/** One run that covers everything between the common start and end. */
function blockRun(a: Int32Array, b: Int32Array): Run[] {
  const shorter = Math.min(a.length, b.length)
  let start = 0
  while (start < shorter && a[start] === b[start]) start++
  let aTo = a.length
  let bTo = b.length
  while (aTo > start && bTo > start && a[aTo - 1] === b[bTo - 1]) {
    aTo--
    bTo--
  }
  return aTo === start && bTo === start ? [] : [{ aFrom: start, aTo, bFrom: start, bTo }]
}

/**
 * Myers' diff algorithm. Each pass allows one more change than the pass before. `reached` stores
 * how far each pass got in the old list, for each possible number `i` of removed elements.
 */
function searchRuns(a: Int32Array, b: Int32Array, block: Run, budget: WorkBudget): Run[] | null {
  const { aFrom, bFrom } = block
  const oldCount = block.aTo - aFrom
  const newCount = block.bTo - bFrom
  let steps = budget.steps
  let reached = new Int32Array(256)
  for (let pass = 0; steps > pass; pass++) {
    steps -= pass + 1
    const row = (pass * (pass + 1)) / 2
    if (row + pass >= reached.length) reached = enlarged(reached)
    for (let i = 0; i <= pass; i++) {
      // The position in the old list minus the position in the new list.
      const diagonal = 2 * i - pass
      let x = pass === 0 ? 0 : stepFrom(reached, pass, i)
      const begin = x
      const end = Math.min(oldCount, newCount + diagonal, begin + steps + 1)
      while (x < end && a[aFrom + x] === b[bFrom + x - diagonal]) x++
      steps -= x - begin
      if (steps < 0) {
        budget.steps = steps
        return null
      }
      reached[row + i] = x
      if (x >= oldCount && x - diagonal >= newCount) {
        budget.steps = steps
        return walkBack(reached, pass, block)
      }
    }
  }
  budget.steps = steps
  return null
}

function enlarged(reached: Int32Array): Int32Array<ArrayBuffer> {
  const larger = new Int32Array(reached.length * 4)
  larger.set(reached)
  return larger
}

/** The position in the old list after one more change. Only removing an element advances it. */
function stepFrom(reached: Int32Array, pass: number, i: number): number {
  const row = (pass * (pass - 1)) / 2
  if (i === 0) return intAt(reached, row)
  const dropped = intAt(reached, row + i - 1)
  if (i === pass) return dropped + 1
  const taken = intAt(reached, row + i)
  return dropped < taken ? taken : dropped + 1
}

function walkBack(reached: Int32Array, passes: number, block: Run): Run[] {
  const runs: Run[] = []
  let { aTo, bTo } = block
  let diagonal = aTo - block.aFrom - (bTo - block.bFrom)
  let x = aTo - block.aFrom
  const closeRun = (aFrom: number, bFrom: number) => {
    if (aFrom < aTo || bFrom < bTo) runs.push({ aFrom, aTo, bFrom, bTo })
  }
  for (let pass = passes; pass >= 0; pass--) {
    const i = (diagonal + pass) / 2
    const begin = pass === 0 ? 0 : stepFrom(reached, pass, i)
    if (x > begin) {
      closeRun(block.aFrom + x, block.bFrom + x - diagonal)
      aTo = block.aFrom + begin
      bTo = block.bFrom + begin - diagonal
    }
    if (pass === 0) break
    const row = (pass * (pass - 1)) / 2
    const tookNew = i === 0 || (i !== pass && begin === reached[row + i])
    diagonal += tookNew ? 1 : -1
    x = tookNew ? begin : begin - 1
  }
  closeRun(block.aFrom, block.bFrom)
  return runs.reverse()
}

/**
 * Uses elements that occur exactly once on both sides as anchors, and diffs only what is between them. Null if there
 * are no anchors. If some anchors were moved, only the longest sequence that is still in order is used, or the heaviest
 * one if there are `weights`.
 */
export function anchoredRuns(
  a: Int32Array,
  b: Int32Array,
  budget: WorkBudget,
  weights?: readonly number[],
): Run[] | null {
  const [block] = blockRun(a, b)
  if (!block) return []
  const { aFrom, aTo, bFrom, bTo } = block
  const inBlock = weights?.slice(aFrom, aTo)
  const runs = runsBetweenAnchors(a.subarray(aFrom, aTo), b.subarray(bFrom, bTo), budget, inBlock)
  return runs && shiftRuns(runs, aFrom, bFrom)
}

function runsBetweenAnchors(
  a: Int32Array,
  b: Int32Array,
  budget: WorkBudget,
  weights?: readonly number[],
): Run[] | null {
  const shared = sharedUniques(a, b)
  if (shared.length === 0) return null
  const newPositions = shared.map((pair) => pair.b)
  const chain = weights
    ? heaviestChain(
        newPositions,
        shared.map((pair) => Math.max(1, weights[pair.a] ?? 1)),
      )
    : longestChain(newPositions)
  const anchors = chain.map((index) => at(shared, index))

  const gaps = gapsAround(anchors, { a: a.length, b: b.length })
  const diffs = gaps.map((gap) => ({ gap, runs: [gap], size: sizeOf(gap) }))
  const pool = { steps: Math.floor(budget.steps / 2) }
  const given = pool.steps
  const unsettled = diffs.filter(({ gap }) => gap.aFrom < gap.aTo && gap.bFrom < gap.bTo)
  shareBudget(pool, unsettled, (diff, share) => {
    const aGap = a.subarray(diff.gap.aFrom, diff.gap.aTo)
    const bGap = b.subarray(diff.gap.bFrom, diff.gap.bTo)
    const runs = diffRuns(aGap, bGap, share) ?? blockRun(aGap, bGap)
    diff.runs = shiftRuns(runs, diff.gap.aFrom, diff.gap.bFrom)
  })
  budget.steps -= given - pool.steps
  return diffs.flatMap((diff) => diff.runs)
}

function gapsAround(anchors: Pair[], end: Pair): Run[] {
  let aFrom = 0
  let bFrom = 0
  const gaps: Run[] = []
  for (const { a: aTo, b: bTo } of [...anchors, end]) {
    if (aFrom < aTo || bFrom < bTo) gaps.push({ aFrom, aTo, bFrom, bTo })
    aFrom = aTo + 1
    bFrom = bTo + 1
  }
  return gaps
}

function shiftRuns(runs: Run[], aBy: number, bBy: number): Run[] {
  return runs.map((run) => ({
    aFrom: run.aFrom + aBy,
    aTo: run.aTo + aBy,
    bFrom: run.bFrom + bBy,
    bTo: run.bTo + bBy,
  }))
}

function sizeOf(run: Run): number {
  return run.aTo - run.aFrom + (run.bTo - run.bFrom)
}

type Pair = { a: number; b: number }

function sharedUniques(a: Int32Array, b: Int32Array): Pair[] {
  const max = Math.max(largestOf(a), largestOf(b))
  const inA = positionsOfUniques(a, max)
  const inB = positionsOfUniques(b, max)
  const shared: Pair[] = []
  for (let index = 0; index < a.length; index++) {
    const id = intAt(a, index)
    const indexInB = intAt(inB, id)
    if (intAt(inA, id) >= 0 && indexInB >= 0) shared.push({ a: index, b: indexInB })
  }
  return shared
}

const ABSENT = -2
const REPEATED = -1

function positionsOfUniques(ids: Int32Array, max: number): Int32Array {
  const positions = new Int32Array(max + 1).fill(ABSENT)
  for (let index = 0; index < ids.length; index++) {
    const id = intAt(ids, index)
    positions[id] = positions[id] === ABSENT ? index : REPEATED
  }
  return positions
}

function largestOf(ids: Int32Array): number {
  return ids.reduce((most, id) => Math.max(most, id), 0)
}

/** Gives every text an id. Equal texts have the same id in all lists. */
export function sharedIds<Lists extends (readonly string[])[]>(
  ...lists: Lists
): { [List in keyof Lists]: Int32Array } {
  const ids = new Map<string, number>()
  const idOf = (text: string) => {
    const known = ids.get(text)
    if (known !== undefined) return known
    ids.set(text, ids.size)
    return ids.size - 1
  }
  return lists.map((texts) => Int32Array.from(texts, idOf)) as {
    [List in keyof Lists]: Int32Array
  }
}

export function splitKeepingBreaks(text: string): string[] {
  const lines: string[] = []
  let start = 0
  while (start < text.length) {
    const end = text.indexOf('\n', start) + 1 || text.length
    lines.push(text.slice(start, end))
    start = end
  }
  return lines
}

/** The last entry is the length of the whole text. */
export function lineStarts(lines: readonly string[], total: number): Int32Array {
  const starts = new Int32Array(lines.length + 1)
  let start = 0
  lines.forEach((line, index) => {
    starts[index] = start
    start += line.length
  })
  starts[lines.length] = total
  return starts
}
