import { cutText } from './cutText'

export function shortenText(text: string, length: number): string {
  if (text.length <= length) return text
  const start = cutText(text, length - 1)
  const lastSpace = start.lastIndexOf(' ')
  return `${(lastSpace > length / 2 ? start.slice(0, lastSpace) : start).trimEnd()}…`
}
