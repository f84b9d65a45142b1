import { sortChanges } from './clashes/sortChanges'
import type { MergeTexts } from './mergeTexts'
import { holdWhatGoesWith } from './moved-items/holdWhatGoesWith'
import { changePlacer } from './placing/changePlacer'
import { keepBothWhole, type Notices, tailOf } from './placing/notices'
import { setAside } from './placing/setAside'
import { applyTextEdits, type TextEdit } from './textEdits'

/** Where the text of a placed change stands in the merged body. */
type Landed = { index: number; from: number; to: number }

export type Outcome = {
  /** Edits of the current text, the appended block last. */
  edits: TextEdit[]
  /** The merged text without the appended block. */
  body: string
  /** How many held changes were kept beside the current text. */
  keptBoth: number
  /** How many removals were not made. */
  keptOther: number
  landed: Landed[]
  result: string
}

/**
 * Gets a merge ready to be tried. An attempt places what can be placed and sets aside what
 * clashes, together with the changes that the caller holds back.
 */
export function mergeAttempts(texts: MergeTexts, notices: Notices) {
  const { current, theirs } = texts
  const sorted = sortChanges(texts)
  const place = changePlacer(texts)

  return function attempt(holdBack: Iterable<number> = []): Outcome {
    const held = new Set([...sorted.clashing, ...holdBack])
    holdWhatGoesWith(held, sorted.absorbed, texts)

    const edits: TextEdit[] = []
    const landed: Landed[] = []
    let moved = 0
    theirs.forEach((change, index) => {
      if (held.has(index) || sorted.absorbed.has(index)) return
      const stretches = place(change, sorted.forced.has(index)).map((edit) => {
        edits.push(edit)
        const from = edit.from + moved
        moved += edit.insert.length - (edit.to - edit.from)
        return { from, to: from + edit.insert.length }
      })
      const first = stretches[0]
      const last = stretches.at(-1)
      if (first && last) landed.push({ index, from: first.from, to: last.to })
    })
    const body = applyTextEdits(current, edits)

    const heldChanges = theirs.filter((_, index) => held.has(index))
    const { keptBoth, keptOther, block } = setAside(texts, heldChanges, notices)
    const appended = block && tailOf(body) + block
    if (appended) edits.push({ from: current.length, to: current.length, insert: appended })
    return { edits, body, keptBoth, keptOther, landed, result: body + appended }
  }
}

/** Leaves the current text alone and appends the whole wanted text. */
export function keepWhole({ current, wanted }: MergeTexts, notices: Notices): Outcome {
  const edits = keepBothWhole(current, wanted, notices.both)
  const result = applyTextEdits(current, edits)
  return { edits, body: current, keptBoth: 1, keptOther: 0, landed: [], result }
}
