import type { BlockToken } from '../lexing/blockTokens'

export type Segment =
  | { kind: 'block'; token: BlockToken; body: string; line: number }
  | { kind: 'empty'; count: number; line: number }

/** These tokens can include the empty lines that follow them. */
const SWALLOWS_EMPTY_LINES = new Set(['html', 'hr', 'def', 'list', 'code'])

export function segmentsOf(tokens: readonly BlockToken[]): Segment[] {
  const segments: Segment[] = []
  let line = 1
  let isAtLineStart = true
  for (const token of tokens) {
    const lineFeeds = countLineFeeds(token.raw)
    if (token.type === 'space') {
      // The first line break may just end the last line of the previous block.
      const ending = isAtLineStart || lineFeeds === 0 ? 0 : 1
      segments.push({ kind: 'empty', count: lineFeeds - ending, line: line + ending })
      isAtLineStart = true
    } else {
      isAtLineStart = token.raw.endsWith('\n')
      const whole = isAtLineStart ? token.raw.slice(0, -1) : token.raw
      const body = SWALLOWS_EMPTY_LINES.has(token.type) ? withoutEmptyEnd(token, whole) : whole
      segments.push({ kind: 'block', token, body, line })
      const count = countLineFeeds(whole) - countLineFeeds(body)
      if (count > 0) segments.push({ kind: 'empty', count, line: line + countLineFeeds(body) + 1 })
    }
    line += lineFeeds
  }
  if (endsInEmptyLine(tokens.at(-1))) segments.push({ kind: 'empty', count: 1, line })
  return segments
}

function endsInEmptyLine(last: BlockToken | undefined): boolean {
  if (last?.type !== 'space') return last?.raw.endsWith('\n') ?? false
  return /\n[ \t]*$/.test(last.raw)
}

function withoutEmptyEnd(token: BlockToken, whole: string): string {
  // Fenced code only ends in empty lines if it was never closed. They belong to the code.
  if (token.type === 'code' && token.codeBlockStyle !== 'indented') return whole
  let end = whole.length
  for (let at = end - 1; ' \t\n'.includes(whole[at] ?? 'a'); at--) {
    if (whole[at] === '\n') end = at
  }
  return whole.slice(0, end)
}

function countLineFeeds(text: string): number {
  let count = 0
  for (let at = text.indexOf('\n'); at !== -1; at = text.indexOf('\n', at + 1)) count++
  return count
}
