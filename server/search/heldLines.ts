import type { HeldRange } from './held/heldText'

/** A line as people read it, with its place in the whole text. */
export type HeldLine = HeldRange & { text: string }

/** The lines of a page or file whose words only the server holds. */
export function heldLines(text: string): HeldLine[] {
  let start = 0
  return text
    .normalize('NFC')
    .split(/[\r\n]+/)
    .map((line) => line.trim())
    .filter(Boolean)
    .map((line) => {
      const end = start + line.length
      const placed = { text: line, start, end }
      start = end + 1
      return placed
    })
}
