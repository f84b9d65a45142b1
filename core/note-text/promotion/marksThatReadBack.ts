// Nothing uses this yet.

import type { Inline, MarkKind } from '../document'
import { renderInlines } from '../lines/lineWriter'
import { isMark } from '../marks/markNodes'
import { parseInlineText } from '../reading/inlineReader'
import { inlinePlainText, normalizeInlines } from '../tidyInlines'

type MarkCounts = Record<MarkKind, number>

type LineOptions = { table?: boolean }

/** Limits the search for one mark whose removal is enough. If none is found, removes all marks. */
const MAX_SEARCH_CHARACTERS = 20_000

/** Returns the line itself if its marks survive writing and parsing, or else the line with fewer marks. */
export function marksThatReadBack(
  nodes: readonly Inline[],
  options: LineOptions = {},
): { line: Inline[]; dropped: MarkCounts } {
  const counts = countMarks(nodes)
  const total = counts.underline + counts.highlight
  if (total === 0 || marksSurvive(nodes, options)) {
    return { line: [...nodes], dropped: { underline: 0, highlight: 0 } }
  }
  const attempts = Math.min(total, MAX_SEARCH_CHARACTERS / (inlinePlainText(nodes).length + 1))
  for (let mark = 0; mark < attempts; mark++) {
    const line = withoutMarks(nodes, (number) => number === mark)
    if (marksSurvive(line, options)) return { line, dropped: difference(counts, countMarks(line)) }
  }
  return { line: withoutMarks(nodes, () => true), dropped: counts }
}

/** Ignores colours and positions. Only checks that no mark or word is lost. */
function marksSurvive(line: readonly Inline[], { table = false }: LineOptions): boolean {
  const text = renderInlines([...line], { table })
  const { nodes, state } = parseInlineText(text, { tableCell: table })
  const { underline, highlight } = difference(countMarks(line), countMarks(nodes))
  return (
    !state.unsupported && underline === 0 && highlight === 0 && wordsOf(nodes) === wordsOf(line)
  )
}

function wordsOf(nodes: readonly Inline[]): string {
  return inlinePlainText(nodes).replace(/\s+/g, ' ').trim()
}

/** Removes the marks for which `isDropped` returns true. Marks are numbered in the order of the text. */
function withoutMarks(nodes: readonly Inline[], isDropped: (mark: number) => boolean): Inline[] {
  let next = 0
  const unwrap = (level: readonly Inline[]): Inline[] =>
    level.flatMap((node) => {
      if (!('children' in node)) return [node]
      const drops = isMark(node) && isDropped(next++)
      const children = unwrap(node.children)
      return drops ? children : [{ ...node, children }]
    })
  return normalizeInlines(unwrap(nodes))
}

function countMarks(nodes: readonly Inline[]): MarkCounts {
  const counts: MarkCounts = { underline: 0, highlight: 0 }
  const count = (level: readonly Inline[]) => {
    for (const node of level) {
      if (isMark(node)) counts[node.type]++
      if ('children' in node) count(node.children)
    }
  }
  count(nodes)
  return counts
}

function difference(a: MarkCounts, b: MarkCounts): MarkCounts {
  return { underline: a.underline - b.underline, highlight: a.highlight - b.highlight }
}
