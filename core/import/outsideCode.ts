import { openFenceAfter } from '../note-text/codeFence'

/** Inline code. Begins with a character that can't occur inside it, which avoids quadratic time. */
export const CODE = '(?<!`)(`{1,20})(?!`)[^`]*\\1(?!`)'
const CODE_SPAN = new RegExp(CODE, 'g')

/** In characters. Longer texts, such as books and logs, aren't changed, because that would take too long. */
const MAX_TEXT_LENGTH = 100_000

/** Changes each line outside code blocks. */
export function changeLines(text: string, change: (line: string) => string): string {
  if (text.length > MAX_TEXT_LENGTH) return text
  let fence: string | null = null
  const lines = text.split('\n').map((line) => {
    const previous = fence
    fence = openFenceAfter(line, previous)
    return previous === null && fence === null ? change(line) : line
  })
  return lines.join('\n')
}

/** Changes a line, but not its inline code. For `change`, each piece of code is a NUL character. */
export function changeWords(line: string, change: (words: string) => string): string {
  const codes = line.match(CODE_SPAN)
  if (!codes) return change(line)
  let next = 0
  return change(line.replace(CODE_SPAN, '\0')).replace(/\0/g, () => codes[next++] ?? '')
}
