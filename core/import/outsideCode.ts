import { openFenceAfter } from '../note-text/codeFence'

/** Inline code. Begins with a character that can't occur inside it, which avoids quadratic time. */
export const CODE = '(?<!`)(`{1,20})(?!`)[^`]*\\1(?!`)'
export const CODE_SPAN = new RegExp(CODE, 'g')

/** What stands before the fence of a code block that is inside a list item or quote: "> - ```". */
const BEFORE_FENCE = /^(?:[ \t>]|(?:[-*+]|\d{1,9}[.)])[ \t])+/
const INDENTATION = /^[ \t>]+/
const QUOTE_MARKS = /^(?:> ?)+/
const QUOTED_FENCE = /^(?:> ?)+(?:```|~~~)/m

/** In characters, more than most books have. */
const MAX_TEXT_LENGTH = 2_000_000
/**
 * Enough for a diary of some years. Longer texts are only changed if they have headings, because a malicious one could
 * block the server for seconds.
 */
const MAX_PART_LENGTH = 300_000
/** Texts are changed in parts of at least this length, which begin at headings. */
const MIN_PART_LENGTH = 50_000

/** Changes the text above, between and below code blocks. */
export function changeOutsideCode(text: string, change: (part: string) => string): string {
  if (text.length > MAX_TEXT_LENGTH) return text
  const parts: string[] = []
  let lines: string[] = []
  let length = 0
  // The time for a part can grow with the square of its length.
  let timeLeft = MAX_PART_LENGTH ** 2
  const endPart = () => {
    timeLeft -= length ** 2
    const part = lines.join('\n')
    if (lines.length > 0) parts.push(timeLeft < 0 ? part : change(part))
    lines = []
    length = 0
  }
  const readFence = createFenceReader()
  let fence: string | null = null
  for (const line of text.split('\n')) {
    const previous = fence
    fence = readFence(line)
    if (previous === null && fence === null) {
      if (length > MIN_PART_LENGTH && /^#{1,6} /.test(line)) endPart()
      lines.push(line)
      length += line.length + 1
    } else {
      endPart()
      parts.push(line)
    }
  }
  endPart()
  return parts.join('\n')
}

/** The returned function reads a text's lines in order. Returns the fence of the code block that is open after each. */
function createFenceReader(): (line: string) => string | null {
  let fence: string | null = null
  let depth = 0
  return (line) => {
    const nesting = (fence === null ? BEFORE_FENCE : INDENTATION).exec(line)?.[0].length ?? 0
    if (fence === null) depth = nesting
    // A fence that is indented further than the opening one is part of the code.
    fence = openFenceAfter(line.slice(Math.min(nesting, depth)), fence)
    return fence
  }
}

/**
 * Takes code blocks out of quotes, which continue below them. In notes, quotes can't contain code: each line would show
 * its ">", and a new line would end the code.
 */
export function unquoteCode(text: string): string {
  if (text.length > MAX_PART_LENGTH || !QUOTED_FENCE.test(text)) return text
  const lines: string[] = []
  let readFence = createFenceReader()
  let fence: string | null = null
  let quotes = 0
  for (const line of text.split('\n')) {
    const marks = QUOTE_MARKS.exec(line)?.[0].replaceAll(' ', '').length ?? 0
    if (fence !== null && marks < quotes) {
      // Code without a closing fence ends with its quote.
      lines.push(fence)
      fence = null
      readFence = createFenceReader()
    }
    if (fence === null) quotes = QUOTED_FENCE.test(line) ? marks : 0
    lines.push(line.replace(new RegExp(`^(?:> ?){${quotes}}`), ''))
    fence = readFence(line)
  }
  return lines.join('\n')
}

/** Changes each line outside code blocks. */
export function changeLines(text: string, change: (line: string) => string): string {
  return changeOutsideCode(text, (part) => part.split('\n').map(change).join('\n'))
}

/** Changes a text, but not its inline code. For `change`, each piece of code is a NUL character. */
export function changeWords(line: string, change: (words: string) => string): string {
  const codes = line.match(CODE_SPAN)
  if (!codes) return change(line)
  let next = 0
  return change(line.replace(CODE_SPAN, '\0')).replace(/\0/g, () => codes[next++] ?? '')
}
