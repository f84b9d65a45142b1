import type { HeldRange } from './held/heldText'

/** `start` and `end` are offsets in the text that remains after trimming all lines and removing blank ones. */
export type HeldLine = HeldRange & { text: string }

/** Splits the text of a web page, file or recording into lines. */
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
