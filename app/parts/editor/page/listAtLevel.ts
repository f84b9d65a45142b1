import { lineStartOf } from './lineStart'

/**
 * Changes the indentation of a copied list to `indent`. With the indentation of a nested list, it would become code
 * elsewhere.
 */
export function listAtLevel(markdown: string, indent: string): string {
  const { item, quote } = lineStartOf(markdown)
  if (!item || quote !== '') return markdown
  let outermost = Number.POSITIVE_INFINITY
  let isInList = true
  const lines = markdown.split('\n').map((line) => {
    const words = line.trimStart()
    if (words === '') return line
    const own = line.length - words.length
    outermost = Math.min(outermost, own)
    isInList &&= own > outermost || lineStartOf(line).item !== null
    return isInList ? indent + line.slice(outermost) : line
  })
  return lines.join('\n')
}
