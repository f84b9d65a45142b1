import { at } from '../at'
import { sharedIds } from './runDiff'

/** Token indices: the body runs from `start` to `bodyEnd`, the line breaks after it to `end`. */
type TokenLine = { start: number; bodyEnd: number; end: number }

/** Tokens grouped into lines. Lines with the same key have the same id on both sides. */
export type LinedTokens = {
  tokens: readonly string[]
  lines: TokenLine[]
  keys: string[]
  ids: Int32Array
}

type LineRules = {
  lineBreak: (token: string) => boolean
  lineKey?: (body: string) => string
}

export function groupIntoLines(
  oldTokens: readonly string[],
  newTokens: readonly string[],
  rules: LineRules,
): [LinedTokens, LinedTokens] {
  const a = linesOf(oldTokens, rules)
  const b = linesOf(newTokens, rules)
  const [aIds, bIds] = sharedIds(a.keys, b.keys)
  return [
    { ...a, tokens: oldTokens, ids: aIds },
    { ...b, tokens: newTokens, ids: bIds },
  ]
}

function linesOf(tokens: readonly string[], { lineBreak, lineKey }: LineRules) {
  const lines: TokenLine[] = []
  const keys: string[] = []
  let end = 0
  while (end < tokens.length) {
    const start = end
    while (end < tokens.length && !lineBreak(at(tokens, end))) end++
    const bodyEnd = end
    while (end < tokens.length && lineBreak(at(tokens, end))) end++
    lines.push({ start, bodyEnd, end })
    const body = tokens.slice(start, bodyEnd).join('')
    keys.push(lineKey ? lineKey(body) : body)
  }
  return { lines, keys }
}
