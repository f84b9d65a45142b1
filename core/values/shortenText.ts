import { cutText } from './cutText'

/** Cuts a text and adds "…", after a whole word if the script has spaces. */
export function shortenText(text: string, length: number): string {
  if (text.length <= length) return text
  const shown = cutText(text, length - 1)
  const lastSpace = shown.lastIndexOf(' ')
  return `${(lastSpace > length / 2 ? shown.slice(0, lastSpace) : shown).trimEnd()}…`
}
