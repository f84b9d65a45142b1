import { foldForMatch } from '../ids/textFolding'

const MOST_EDITS = 3
const SHORTEST_COMPARABLE = 6

/** Whether a title says no more than the text under it begins with. */
export function titleRepeatsFirstSentence(title: string, preview: string): boolean {
  const sentence = /^[\s\S]*?[.!?](?=\s|$)/.exec(preview.trim())?.[0] ?? preview
  const a = foldForMatch(title)
  const b = foldForMatch(sentence)
  if (a === '' || b === '') return false
  if (a.startsWith(b) || b.startsWith(a)) return true
  if (Math.max(a.length, b.length) < SHORTEST_COMPARABLE) return false
  return Math.abs(a.length - b.length) <= MOST_EDITS && editDistance(a, b) <= MOST_EDITS
}

function editDistance(a: string, b: string): number {
  let previous = Array.from({ length: b.length + 1 }, (_, column) => column)
  for (let row = 1; row <= a.length; row++) {
    const current = [row]
    previous.slice(1).forEach((above, index) => {
      const left = current[index] ?? 0
      const diagonal = previous[index] ?? 0
      const change = a[row - 1] === b[index] ? 0 : 1
      current.push(Math.min(above + 1, left + 1, diagonal + change))
    })
    previous = current
  }
  return previous[b.length] ?? 0
}
