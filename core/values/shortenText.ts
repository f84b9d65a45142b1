import { cutText } from './cutText'

export function shortenText(text: string, length: number): string {
  if (text.length <= length) return text
  const start = cutText(text, length - 1)
  const lastSpace = start.lastIndexOf(' ')
  return withEllipsis(lastSpace > length / 2 ? start.slice(0, lastSpace) : start)
}

/** Replaces punctuation at the end: "Yes…" instead of "Yes.…". */
export function withEllipsis(text: string): string {
  return `${text.replace(/[\s….,;:!?-]+$/, '')}…`
}
