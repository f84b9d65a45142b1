import type { BlockToken } from '../../note-text/lexing/blockTokens'
import { lexBlocks } from '../../note-text/lexing/lexer'
import { isRealCodeBlock } from '../../note-text/preview'
import { BoundedMemo } from '../../values/boundedMemo'
import { linesOf } from './textLines'

/** A quick check, so that most texts needn't be parsed. */
const MAY_CONTAIN_CODE = /```|~~~|^(?: {4}| {0,3}\t)/m

const NONE: ReadonlySet<number> = new Set()

/** A cache, because one change to a note needs the code lines of the same text several times. */
const memo = new BoundedMemo<ReadonlySet<number>>(1_600_000, ({ size }) => size)

/** The start offsets of all lines in code blocks, where checkboxes and headings are plain text. */
export function codeLinesOf(text: string): ReadonlySet<number> {
  return MAY_CONTAIN_CODE.test(text) ? memo.remember(text, () => findCodeLines(text)) : NONE
}

function findCodeLines(text: string): ReadonlySet<number> {
  const starts = linesOf(text).map(({ start }) => start)
  try {
    // The Markdown parser would also end lines at "\r", but here only "\n" counts.
    const numbers = codeLineNumbers(lexBlocks(text.replaceAll('\r', '')), 0)
    return new Set(numbers.flatMap((number) => starts[number] ?? []))
  } catch {
    // The lexer refuses texts that would take too long. They are treated as if they had no code.
    return NONE
  }
}

function codeLineNumbers(tokens: readonly BlockToken[], firstLine: number): number[] {
  let line = firstLine
  return tokens.flatMap((token) => {
    const start = line
    line += lineFeedsIn(token.raw)
    if (token.type === 'code' && isRealCodeBlock(token)) {
      return token.raw
        .trimEnd()
        .split('\n')
        .map((_line, index) => start + index)
    }
    let itemStart = start
    return (token.items ?? []).flatMap((item) => {
      const numbers = codeLineNumbers(item.tokens, itemStart)
      itemStart += lineFeedsIn(item.raw)
      return numbers
    })
  })
}

function lineFeedsIn(text: string): number {
  return text.split('\n').length - 1
}
