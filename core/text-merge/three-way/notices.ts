export const NOTICES = {
  both: 'This note was changed in two places. Both versions were kept:',
  other: 'Some deleted words were kept because they had been changed in the meantime.',
}

type Kept = {
  /** Conflicting text, which isn't in the merged text yet. */
  setAside: readonly string[]
  /** How many deletions were skipped because the words had been changed. */
  refused: number
}

/** Adds conflicting text below the notice that the note already has, or below a new one at the end. */
export function withNotices(text: string, { setAside, refused }: Kept): string {
  const lineBreak = /\r\n|\r|\n/.exec(text)?.[0] ?? '\n'
  const blankLine = lineBreak + lineBreak
  const note = withoutNeedlessNotice(text, NOTICES.both)
  const existing = rangeOf(note, NOTICES.both)
  const below = existing ? note.slice(existing.to) : ''
  const keptBefore = new Set(below.split(/(?:\r\n|\r|\n){2,}/))
  const added = setAside.filter((kept) => !keptBefore.has(kept)).join(blankLine)

  const parts: string[] = []
  if (added && !existing) parts.push(`> ${NOTICES.both}`, added)
  if (refused > 0 && !rangeOf(note, NOTICES.other)) parts.push(`> ${NOTICES.other}`)
  const result = added && existing ? note.slice(0, existing.to) + blankLine + added + below : note
  if (parts.length === 0) return result
  const endsWithBreaks = /(?:\r\n|\r|\n){0,2}$/.exec(result)?.[0].length ?? 0
  const missing = result === '' ? '' : blankLine.slice(endsWithBreaks)
  return result + missing + parts.join(blankLine)
}

/** Removes notices that are repeated or have nothing below them. */
function withoutNeedlessNotice(text: string, notice: string): string {
  const last = rangeOf(text, notice)
  if (!last) return text
  const above = text.slice(0, last.from)
  if (!rangeOf(above, notice) && text.slice(last.to).trim() !== '') return text
  return withoutNeedlessNotice(above.trimEnd() + text.slice(last.to).trimEnd(), notice)
}

/** Finds the last `notice` in `text`. Null if there is none or it isn't on a line of its own. */
function rangeOf(text: string, notice: string): { from: number; to: number } | null {
  const line = `> ${notice}`
  const from = text.lastIndexOf(line)
  const to = from + line.length
  const isWholeLine = /^[\r\n]*$/.test(text.charAt(from - 1) + text.charAt(to))
  return from >= 0 && isWholeLine ? { from, to } : null
}
