import type { Inline } from './document'

export function someInline(nodes: readonly Inline[], test: (node: Inline) => boolean): boolean {
  return nodes.some((node) => test(node) || ('children' in node && someInline(node.children, test)))
}

export function someText(nodes: readonly Inline[], test: (text: string) => boolean): boolean {
  return someInline(nodes, (node) => node.type === 'text' && test(node.text))
}
