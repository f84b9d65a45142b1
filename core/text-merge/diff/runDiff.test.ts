import * as fc from 'fast-check'
import { describe, expect, test } from 'vitest'
import {
  anchoredRuns,
  diffRuns,
  diffRunsCoarse,
  lineStarts,
  type Run,
  splitKeepingBreaks,
} from './runDiff'

const ids = (...list: number[]) => Int32Array.from(list)
const run = (aFrom: number, aTo: number, bFrom: number, bTo: number) => ({ aFrom, aTo, bFrom, bTo })

test('finds a single changed element without using the budget', () => {
  const budget = { steps: 5 }
  expect(diffRuns(ids(1, 2, 3), ids(1, 9, 3), budget)).toEqual([run(1, 2, 1, 2)])
  expect(budget.steps).toBe(5)
})

test('without a budget, looks for matches only at both ends and around unique elements', () => {
  const a = ids(7, 7, 1, 5, 5, 2)
  const b = ids(7, 8, 1, 5, 9, 2, 4)
  expect(diffRuns(a, b, { steps: 0 })).toBeNull()
  const expected = [run(1, 2, 1, 2), run(4, 5, 4, 5), run(6, 6, 6, 7)]
  expect(diffRunsCoarse(a, b, { steps: 0 })).toEqual(expected)
  expect(diffRunsCoarse(a, b, { steps: 0 }, { anchors: false })).toEqual([run(1, 6, 1, 7)])
})

describe('anchoredRuns', () => {
  test('gives nothing without a shared unique element', () => {
    expect(anchoredRuns(ids(1, 1), ids(1, 1, 1), { steps: 99 })).toBeNull()
  })

  test('keeps as many elements as possible in place, or the heaviest ones if there are weights', () => {
    const a = ids(1, 2, 3)
    const b = ids(3, 1, 2)
    const moved3 = [run(0, 0, 0, 1), run(2, 3, 3, 3)]
    const moved12 = [run(0, 2, 0, 0), run(3, 3, 1, 3)]
    expect(anchoredRuns(a, b, { steps: 0 })).toEqual(moved3)
    expect(anchoredRuns(a, b, { steps: 0 }, [1, 1, 5])).toEqual(moved12)
  })
})

test('both lists are equal outside the changed runs, and diffRuns changes as little as possible', () => {
  const list = fc.array(fc.nat(6), { maxLength: 14 }).map((items) => Int32Array.from(items))
  return fc.assert(
    fc.property(list, list, fc.nat(60), (a, b, steps) => {
      const shortest = diffRuns(a, b, { steps: 10_000 }) ?? []
      expect(keptBy(shortest, a, b)).toHaveLength(longestCommon(a, b))
      shortest.forEach((next, index) => {
        expect(next.aFrom).toBeGreaterThan(shortest[index - 1]?.aTo ?? -1)
      })
      keptBy(diffRunsCoarse(a, b, { steps }), a, b)
      const weights = Array.from(a, (id) => id)
      keptBy(anchoredRuns(a, b, { steps }, weights) ?? [run(0, a.length, 0, b.length)], a, b)
    }),
    { seed: 2, numRuns: 1000 },
  )
})

test.each([
  ['', []],
  ['a\n\n', ['a\n', '\n']],
  ['a\nb', ['a\n', 'b']],
])('splits %j into lines', (text, lines) => {
  expect(splitKeepingBreaks(text)).toEqual(lines)
  expect(Array.from(lineStarts(lines, text.length)).at(-1)).toBe(text.length)
})

/** The elements outside the runs, which must be the same on both sides. */
function keptBy(runs: Run[], a: Int32Array, b: Int32Array): number[] {
  const outside = (list: Int32Array, from: (run: Run) => number, to: (run: Run) => number) =>
    Array.from(list).filter(
      (_, index) => !runs.some((run) => from(run) <= index && index < to(run)),
    )
  const kept = outside(
    a,
    (run) => run.aFrom,
    (run) => run.aTo,
  )
  expect(kept).toEqual(
    outside(
      b,
      (run) => run.bFrom,
      (run) => run.bTo,
    ),
  )
  return kept
}

function longestCommon(a: Int32Array, b: Int32Array): number {
  let row = new Array<number>(b.length + 1).fill(0)
  for (const id of a) {
    const next = [0]
    b.forEach((other, j) => {
      const best = other === id ? (row[j] ?? 0) + 1 : Math.max(next[j] ?? 0, row[j + 1] ?? 0)
      next.push(best)
    })
    row = next
  }
  return row.at(-1) ?? 0
}
