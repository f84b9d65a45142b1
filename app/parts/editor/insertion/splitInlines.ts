import type { Inline } from '@fendles/core/note-text/document'
import { inlinePlainText } from '@fendles/core/note-text/tidyInlines'

/** Splits formatted text after `leftLength` visible characters. Both halves keep their formatting. */
export function splitInlines(nodes: readonly Inline[], leftLength: number): [Inline[], Inline[]] {
  const left: Inline[] = []
  const right: Inline[] = []
  let remaining = leftLength
  for (const node of nodes) {
    const length = lengthOf(node)
    if (remaining <= 0) right.push(node)
    else if (remaining >= length) left.push(node)
    else if (node.type === 'text' || node.type === 'code') {
      left.push({ ...node, text: node.text.slice(0, remaining) })
      right.push({ ...node, text: node.text.slice(remaining) })
    } else if ('children' in node) {
      const [first, second] = splitInlines(node.children, remaining)
      if (first.length > 0) left.push({ ...node, children: first })
      if (second.length > 0) right.push({ ...node, children: second })
    } else right.push(node)
    remaining -= length
  }
  return [left, right]
}

function lengthOf(node: Inline): number {
  return node.type === 'image' || node.type === 'break' ? 1 : inlinePlainText([node]).length
}
