import { cutText } from './cutText'

/** Ends with "…" where it is cut, behind a whole word if its script has spaces. */
export function shortenText(text: string, length: number): string {
  if (text.length <= length) return text
  const shown = cutText(text, length - 1)
  const lastSpace = shown.lastIndexOf(' ')
  return `${(lastSpace > length / 2 ? shown.slice(0, lastSpace) : shown).trimEnd()}…`
}
