/** The tick of a box and the number of a list item say nothing about what the line is about. */
export function isListMark(tokens: readonly string[], index: number): boolean {
  return isTick(tokens, index) || isListNumber(tokens, index)
}

function isTick(tokens: readonly string[], index: number): boolean {
  const token = tokens[index]
  return (token === 'x' || token === 'X') && tokens[index - 1] === '[' && tokens[index + 1] === ']'
}

export function isListNumber(tokens: readonly string[], index: number): boolean {
  const next = tokens[index + 1]
  return (
    (next === '.' || next === ')') &&
    /^\d+$/.test(tokens[index] ?? '') &&
    /^$|[\r\n]$/.test(tokens[index - 1] ?? '')
  )
}
