import { intAt } from '../../values/at'
import { diffRunsCoarse, type Run, sharedIds } from '../diff/runDiff'
import type { WorkBudget } from '../diff/workBudget'
import { isWorded, type Word } from './words'

/** The base words from `from` to `to` were replaced by `put`. */
export type Change = {
  from: number
  to: number
  put: Word[]
  /** The white space before and after the new words. Undefined at the start and end of the text. */
  lead: string | undefined
  after: string | undefined
}

/** The changes that one side made to the base words. */
export type Side = {
  changes: Change[]
  /** The white space before each base word on this side. Undefined for removed words and for the first word. */
  leads: (string | undefined)[]
}

export function sideOf(base: readonly Word[], words: readonly Word[], budget: WorkBudget): Side {
  const textOf = ({ text }: Word) => text
  const [baseIds, ids] = sharedIds(base.map(textOf), words.map(textOf))
  const runs = joinClose(diffRunsCoarse(baseIds, ids, budget), base)
  const changes = runs.map(({ aFrom, aTo, bFrom, bTo }) => ({
    from: aFrom,
    to: aTo,
    put: words.slice(bFrom, bTo),
    lead: bFrom > 0 ? words[bFrom]?.lead : undefined,
    after: words[bTo]?.lead,
  }))
  const leads: (string | undefined)[] = new Array(base.length).fill(undefined)
  let baseWord = 0
  let word = 0
  for (const { aFrom, aTo, bTo } of [...runs, { aFrom: base.length, aTo: 0, bTo: 0 }]) {
    for (; baseWord < aFrom; baseWord++, word++) {
      if (word > 0) leads[baseWord] = words[word]?.lead
    }
    baseWord = aTo
    word = bTo
  }
  return { changes, leads }
}

/** Joins replacements that are close together, because they are probably parts of one rewording. */
function joinClose(runs: readonly Run[], base: readonly Word[]): Run[] {
  const wordedBefore = new Int32Array(base.length + 1)
  base.forEach((word, index) => {
    wordedBefore[index + 1] = intAt(wordedBefore, index) + Number(isWorded(word))
  })
  const wordedIn = (from: number, to: number) => intAt(wordedBefore, to) - intAt(wordedBefore, from)
  const sizeOf = ({ aFrom, aTo, bFrom, bTo }: Run) => (bFrom < bTo ? wordedIn(aFrom, aTo) : 0)
  const joined: Run[] = []
  for (const run of runs) {
    const last = joined.at(-1)
    const kept = last ? wordedIn(last.aTo, run.aFrom) : 0
    if (last && kept <= Math.min(sizeOf(last), sizeOf(run)) && sizeOf(run) > 0) {
      last.aTo = run.aTo
      last.bTo = run.bTo
    } else {
      joined.push({ ...run })
    }
  }
  return joined
}

export function changesWords(base: readonly Word[], { changes }: Side): boolean {
  return changes.some(({ from, to, put }) => [...base.slice(from, to), ...put].some(isWorded))
}

/** Whether a side kept at most a third of the text. Only deleting words doesn't count, unless none are left. */
export function isRewritten(base: readonly Word[], { changes }: Side): boolean {
  const total = lettersIn(base)
  const kept = total - lettersIn(changes.flatMap(({ from, to }) => base.slice(from, to)))
  const hasNew = changes.some(({ put }) => put.some(isWorded))
  return total > 0 && kept * 3 <= total && (hasNew || kept === 0)
}

function lettersIn(words: readonly Word[]): number {
  return words.filter(isWorded).reduce((sum, { text }) => sum + text.length, 0)
}
