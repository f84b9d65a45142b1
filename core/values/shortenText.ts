import { cutText } from './cutText'

/** Shortens a text to at most `length` characters, including the "…" at its end. Cuts between words if possible. */
export function shortenText(text: string, length: number): string {
  if (text.length <= length) return text
  const start = cutText(text, length - 1)
  const lastSpace = start.lastIndexOf(' ')
  return `${(lastSpace > length / 2 ? start.slice(0, lastSpace) : start).trimEnd()}…`
}
