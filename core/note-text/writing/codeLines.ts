/*
 * Writes a code block between two fences, each longer than any body line that could close the
 * block early.
 */
import type { CodeBlock } from '../document'

export function codeLines({ lang, text }: CodeBlock): string[] {
  const body = text === '' ? [] : text.split('\n')
  // A backtick fence can't have a backtick after it on its opening line, but a tilde fence can.
  const marker = lang.includes('`') ? '~' : '`'
  const closing = marker === '`' ? /^ {0,3}(`+)[ \t]*$/ : /^ {0,3}(~+)[ \t]*$/
  const longest = body.reduce(
    (length, line) => Math.max(length, closing.exec(line)?.[1]?.length ?? 0),
    0,
  )
  const fence = marker.repeat(Math.max(3, longest + 1))
  return [fence + lang, ...body, fence]
}
