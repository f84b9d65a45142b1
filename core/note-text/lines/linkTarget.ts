import { lexInline } from '../lexing/lexer'
import { writerMemo } from './writerMemory'

const destinationMemo = writerMemo<boolean>(100_000)

/** Writes the address of a Markdown link, in angle brackets if it would be misread without them. */
export function linkDestination(href: string): string {
  if (href === '') return '<>'
  // biome-ignore lint/suspicious/noControlCharactersInRegex: they end a bare destination
  if (/[\s<>\u0000-\u001f]/.test(href)) return inAngles(href)
  const written = href.replace(/\\(?=[!-/:-@[-`{-~]|$)/g, '\\\\')
  return hasBalancedParentheses(written) || readsAs(written, href) ? written : inAngles(href)
}

export function linkTitle(title: string | undefined): string {
  return title ? ` "${title.replace(/["\\]/g, '\\$&')}"` : ''
}

function inAngles(href: string): string {
  return `<${href.replace(/[<>\\]/g, '\\$&')}>`
}

function hasBalancedParentheses(destination: string): boolean {
  let depth = 0
  for (const [sign] of destination.matchAll(/\\.|[()]/g)) {
    if (sign === '(') depth++
    if (sign === ')') depth--
    if (depth < 0) return false
  }
  return depth === 0
}

function readsAs(destination: string, href: string): boolean {
  return destinationMemo.remember(`${destination}\u0001${href}`, () => {
    const source = `[x](${destination})`
    try {
      const [link, ...others] = lexInline(source)
      return (
        others.length === 0 && link?.type === 'link' && link.href === href && link.raw === source
      )
    } catch {
      return false
    }
  })
}
