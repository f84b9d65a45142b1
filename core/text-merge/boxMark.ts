/** The tick of a checklist box, which says nothing about what the line is about. */
export function isBoxMark(tokens: readonly string[], index: number): boolean {
  const token = tokens[index]
  return (token === 'x' || token === 'X') && tokens[index - 1] === '[' && tokens[index + 1] === ']'
}
