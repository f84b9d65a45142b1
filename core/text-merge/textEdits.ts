/**
 * Replaces the old text from `from` to `to` with `insert`. Offsets count UTF-16 code units of the old text. The edits
 * of a list are sorted and don't overlap.
 */
export type TextEdit = { from: number; to: number; insert: string }

export function applyTextEdits(text: string, edits: readonly TextEdit[]): string {
  let result = ''
  let position = 0
  for (const { from, to, insert } of edits) {
    result += text.slice(position, from) + insert
    position = to
  }
  return result + text.slice(position)
}

/** Joins neighbouring edits if there are more than `max`. They then also replace the text between them. */
export function joinEdits(text: string, edits: readonly TextEdit[], max: number): TextEdit[] {
  const perEdit = Math.ceil(edits.length / max)
  const joined: TextEdit[] = []
  for (const [index, edit] of edits.entries()) {
    const last = joined.at(-1)
    if (!last || index % perEdit === 0) {
      joined.push({ ...edit })
      continue
    }
    last.insert += text.slice(last.to, edit.from) + edit.insert
    last.to = edit.to
  }
  return joined
}

/** Moves the ends of edits so that they don't split surrogate pairs, and joins edits that then overlap or touch. */
export function snapToCodePoints(text: string, edits: readonly TextEdit[]): TextEdit[] {
  const snapped: TextEdit[] = []
  for (const edit of edits) {
    const next = coverWholePairs(text, edit)
    const last = snapped.at(-1)
    if (!last || next.from > last.to) {
      snapped.push(next)
      continue
    }
    last.insert += text.slice(last.to, next.from) + next.insert.slice(last.to - next.from)
    last.to = Math.max(last.to, next.to)
  }
  return snapped
}

function coverWholePairs(text: string, edit: TextEdit): TextEdit {
  let { from, to, insert } = edit
  while (isHigh(text, from - 1) && (isLow(text, from) || isLow(insert, 0))) {
    from--
    insert = text.charAt(from) + insert
  }
  while (
    isLow(text, to) &&
    (isHigh(text, to - 1) ||
      (insert === '' ? isHigh(text, from - 1) : isHigh(insert, insert.length - 1)))
  ) {
    insert += text.charAt(to)
    to++
  }
  return { from, to, insert }
}

function isHigh(text: string, offset: number): boolean {
  const unit = text.charCodeAt(offset)
  return unit >= 0xd800 && unit <= 0xdbff
}

function isLow(text: string, offset: number): boolean {
  const unit = text.charCodeAt(offset)
  return unit >= 0xdc00 && unit <= 0xdfff
}
