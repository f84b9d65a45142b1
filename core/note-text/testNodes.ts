import type { Inline } from './document'

export const text = (words: string): Inline => ({ type: 'text', text: words })
export const code = (words: string): Inline => ({ type: 'code', text: words })
export const em = (...children: Inline[]): Inline => ({ type: 'em', children })
export const strong = (...children: Inline[]): Inline => ({ type: 'strong', children })
export const underline = (...children: Inline[]): Inline => ({ type: 'underline', children })
export const yellow = (...children: Inline[]): Inline => highlight('yellow', children)
export const green = (...children: Inline[]): Inline => highlight('green', children)
export const link = (href: string, ...children: Inline[]): Inline => ({
  type: 'link',
  href,
  children,
})

function highlight(color: 'yellow' | 'green', children: Inline[]): Inline {
  return { type: 'highlight', color, children }
}
