/**
 * The "```" or "~~~" above or below a code block. Doesn't match "```npm start```", which is inline
 * code.
 */
const FENCE = /^ {0,3}(`{3,}(?![^`]*`)|~{3,})/

/** The fence of the code block that is still open after `line`, or null. `open` is the result for the line before. */
export function openFenceAfter(line: string, open: string | null): string | null {
  const [, marks = ''] = FENCE.exec(line) ?? []
  if (open === null) return marks || null
  // The closing fence has the same character as the opening one, is at least as long, and stands alone on its line.
  return marks.startsWith(open) && line.trim() === marks ? null : open
}
