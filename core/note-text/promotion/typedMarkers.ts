import { type Inline, MARK_BIT } from '../document'
import { isWrittenBare } from '../lines/bareAddresses'
import { edgesOf, piecesOfText } from '../lines/pairingRuns'
import { markNode } from '../marks/markNodes'
import type { MarkPiece } from '../marks/markSpans'
import { pairMarks } from '../marks/pairMarks'
import { normalizeInlines } from '../tidyInlines'

type Level = { inAddresses: boolean; markBits: number }

export function convertTypedMarkers(
  line: readonly Inline[],
  { inAddresses }: { inAddresses: boolean },
): Inline[] {
  return normalizeInlines(markLevel(line, { inAddresses, markBits: 0 }))
}

function markLevel(nodes: readonly Inline[], level: Level): Inline[] {
  const pieces: MarkPiece[] = []
  const parts: Inline[] = []
  for (const node of nodes) {
    if (node.type !== 'text') {
      pieces.push({ kind: 'other', ...edgesOf(node) })
      parts.push(node)
      continue
    }
    for (const { piece, text } of piecesOfText(node.text, !level.inAddresses)) {
      pieces.push(piece)
      parts.push(textNode(text))
    }
  }
  const paired = pairMarks<Inline>(
    pieces,
    { text: textNode, piece: (index) => parts[index] ?? textNode(''), mark: markNode },
    level.markBits,
  )
  return (paired ?? nodes).map((node) => markInside(node, level))
}

/**
 * Converts typed "++" and "==" inside emphasis and links, but not directly inside an underline or
 * highlight: in "++a ==b==++", `markLevel` has already converted both pairs.
 */
function markInside(node: Inline, level: Level): Inline {
  switch (node.type) {
    case 'underline':
    case 'highlight': {
      const inner = { ...level, markBits: level.markBits | MARK_BIT[node.type] }
      return { ...node, children: node.children.map((child) => markInside(child, inner)) }
    }
    case 'link':
      return isWrittenBare(node) ? node : { ...node, children: markLevel(node.children, level) }
    case 'strong':
    case 'em':
    case 'del':
      return { ...node, children: markLevel(node.children, level) }
    default:
      return node
  }
}

function textNode(text: string): Inline {
  return { type: 'text', text }
}
