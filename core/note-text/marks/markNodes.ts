import type { HighlightColor, HighlightNode, Inline, UnderlineNode } from '../document'
import type { MarkSpan } from './markSpans'

export function isMark(node: Inline): node is UnderlineNode | HighlightNode {
  return node.type === 'underline' || node.type === 'highlight'
}

export function markNode({ mark, color }: MarkSpan, children: Inline[]): Inline {
  return mark === 'underline' ? { type: mark, children } : { type: mark, color, children }
}

function highlightOpener(color: HighlightColor): string {
  return color === 'yellow' ? '==' : `=={${color}}`
}

/**
 * The marker that opens a highlight. Right after another highlight, it names the colour even if
 * that is yellow, because `=={green}a====b==` would be all green.
 */
export function openerAfter(previous: Inline | undefined, color: HighlightColor): string {
  return previous?.type === 'highlight' ? `=={${color}}` : highlightOpener(color)
}

/** Replaces underlines and highlights with their markers as plain text. */
export function demoteMarks(nodes: readonly Inline[]): Inline[] {
  return nodes.flatMap((node, index): Inline[] => {
    switch (node.type) {
      case 'underline':
        return [markerText('++'), ...demoteMarks(node.children), markerText('++')]
      case 'highlight':
        return [
          markerText(openerAfter(nodes[index - 1], node.color)),
          ...demoteMarks(node.children),
          markerText('=='),
        ]
      case 'strong':
      case 'em':
      case 'del':
      case 'link':
        return [{ ...node, children: demoteMarks(node.children) }]
      default:
        return [node]
    }
  })
}

function markerText(text: string): Inline {
  return { type: 'text', text }
}
