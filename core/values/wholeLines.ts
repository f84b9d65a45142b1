type Range = { from: number; to: number }

export function wholeLines(text: string, { from, to }: Range): Range {
  return { from: lineStartAt(text, from), to: lineEndAt(text, to) }
}

export function lineStartAt(text: string, offset: number): number {
  return offset <= 0 ? 0 : text.lastIndexOf('\n', offset - 1) + 1
}

export function lineEndAt(text: string, offset: number): number {
  const lineBreak = text.indexOf('\n', offset)
  return lineBreak === -1 ? text.length : lineBreak
}
