import { commonPrefix, commonSuffix } from './diff/commonEnds'
import { BudgetSpentError } from './diff/workBudget'
import { diffToEdits } from './diffToEdits'
import type { TextEdit } from './textEdits'
import { losesWords } from './three-way/losesWords'
import { type MergedLines, mergeLines } from './three-way/mergeLines'
import type { ThreeTexts } from './three-way/mergeWords'
import { withNotices } from './three-way/notices'
import { wellFormed } from './wellFormed'

/** How many steps one merge may take. */
const MERGE_WORK_BUDGET = 8_000_000

export type MergeResult = {
  /** Edits of the current text. */
  edits: TextEdit[]
  /** How many stretches of the wanted text conflicted and were added below a notice. */
  keptBoth: number
  /** How many deletions were skipped because the current text had changed those words. */
  keptOther: number
  result: string
}

/** Merges the changes between `base` and `wanted` into the current text. Conflicting text is added below a notice. */
export function planMerge(baseText: string, current: string, wantedText: string): MergeResult {
  const base = wellFormed(baseText)
  const wanted = wellFormed(wantedText)
  const noConflicts = { keptBoth: 0, keptOther: 0 }
  if (wanted === base || wanted === current) return { ...noConflicts, edits: [], result: current }
  if (current === base) return { ...noConflicts, edits: diffToEdits(base, wanted), result: wanted }

  const { start, end } = sameEnds([base, current, wanted])
  const between = (text: string) => text.slice(start, text.length - end)
  const merged = safelyMerged({
    base: between(base),
    ours: between(current),
    theirs: between(wanted),
  }) ?? { text: between(current), setAside: [wanted], refused: 0 }

  const body = current.slice(0, start) + merged.text + current.slice(current.length - end)
  const result = withNotices(body, merged)
  return {
    edits: diffToEdits(current, result),
    keptBoth: merged.setAside.length,
    keptOther: merged.refused,
    result,
  }
}

function safelyMerged(texts: ThreeTexts): MergedLines | null {
  try {
    const merged = mergeLines(texts, { steps: MERGE_WORK_BUDGET })
    return losesWords(texts, merged) ? null : merged
  } catch (error) {
    if (error instanceof BudgetSpentError) return null
    throw error
  }
}

/**
 * How many equal characters at the start and end of all texts can be left out of the merge. The
 * lines next to a change can't, because blank lines beside them may have changed too. A numbered
 * list is never split, because its items are numbered together.
 */
function sameEnds([base = '', ...others]: string[]): { start: number; end: number } {
  const lineAbove = (offset: number) => {
    const above = base.slice(0, Math.max(0, offset)).trimEnd()
    return above.lastIndexOf('\n') + 1
  }
  let start = lineAbove(Math.min(...others.map((text) => commonPrefix(base, text))))
  do start = lineAbove(start)
  while (start > 0 && /[\s\d]/.test(base.charAt(start)))

  const max = Math.min(base.length, ...others.map((text) => text.length)) - start
  const sameEnd = Math.min(...others.map((text) => commonSuffix(base, text, max)))
  const nextLine = base.indexOf('\n', base.length - sameEnd)
  const ending = nextLine < 0 ? '' : base.slice(nextLine)
  const lineEnd = ending.indexOf('\n', ending.search(/\S/))
  if (lineEnd < 0) return { start, end: 0 }
  LIST_LINE.lastIndex = lineEnd
  let listEnd = lineEnd
  while (LIST_LINE.test(ending)) listEnd = LIST_LINE.lastIndex
  return { start, end: Math.max(0, ending.length - listEnd - 1) }
}

/** A numbered or indented line, which may belong to the list above it. */
const LIST_LINE = /[\r\n]+[ \t\d][^\n]*/y
