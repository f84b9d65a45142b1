import type { Inline } from '../document'

/** A cache key for a line. Each text has its length before it, so that different lines never get the same key. */
export function inlineKey(nodes: readonly Inline[]): string {
  return nodes.map(nodeKey).join('')
}

function nodeKey(node: Inline): string {
  switch (node.type) {
    case 'text':
      return `t${counted(node.text)}`
    case 'code':
      return `c${counted(node.text)}`
    case 'image':
      return `i${counted(node.src)}${counted(node.alt)}${counted(node.title ?? '')}`
    case 'break':
      return 'n'
    case 'link':
      return `l${counted(node.href)}${counted(node.title ?? '')}${inside(node.children)}`
    case 'strong':
      return `b${inside(node.children)}`
    case 'em':
      return `e${inside(node.children)}`
    case 'del':
      return `d${inside(node.children)}`
    case 'underline':
      return `u${inside(node.children)}`
    case 'highlight':
      return `h${counted(node.color)}${inside(node.children)}`
  }
}

function inside(children: readonly Inline[]): string {
  return counted(inlineKey(children))
}

function counted(text: string): string {
  return `${text.length}:${text}`
}
