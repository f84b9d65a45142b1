import { addToGroup } from '../../values/addToGroup'
import { at } from '../../values/at'
import { UNSPACED_SCRIPTS } from '../../values/unspacedScripts'
import { spend, type WorkBudget } from '../diff/workBudget'

type WordedLine = [line: number, words: readonly string[]]

/** Words that occur in more lines than this are ignored, because they don't help to identify a line. */
const MAX_LINES_WITH_WORD = 20

const WORDS = new RegExp(
  `[${UNSPACED_SCRIPTS}]|(?:(?![${UNSPACED_SCRIPTS}])[\\p{L}\\p{N}\\p{M}\\p{So}])+`,
  'gu',
)

/** Splits a text into words, or into letters for languages written without spaces. */
export function wordsIn(text: string): string[] {
  return text.match(WORDS) ?? []
}

/** Finds lines that share most of their words, best matches first. */
export function similarLines(
  baseLines: readonly WordedLine[],
  lines: readonly WordedLine[],
  budget: WorkBudget,
): [baseLine: number, line: number][] {
  const linesByWord = new Map<string, number[]>()
  for (const [line, words] of baseLines) {
    for (const word of new Set(words)) addToGroup(linesByWord, word, line)
  }
  // The rarer a word, the better it identifies a line.
  const weightOf = (word: string) => 1 / (linesByWord.get(word)?.length ?? 1)
  const sumOf = (words: readonly string[]) =>
    [...new Set(words)].reduce((sum, word) => sum + weightOf(word), 0)
  const totals = new Map(baseLines.map(([line, words]) => [line, sumOf(words)]))

  const pairs: { baseLine: number; line: number; likeness: number }[] = []
  for (const [line, words] of lines) {
    const shared = new Map<number, number>()
    for (const word of new Set(words)) {
      const linesWithWord = linesByWord.get(word) ?? []
      if (linesWithWord.length > MAX_LINES_WITH_WORD) continue
      spend(budget, linesWithWord.length * 4)
      for (const baseLine of linesWithWord) {
        shared.set(baseLine, (shared.get(baseLine) ?? 0) + weightOf(word))
      }
    }
    const total = sumOf(words)
    for (const [baseLine, weight] of shared) {
      const likeness = (2 * weight) / (total + (totals.get(baseLine) ?? 0))
      if (likeness > 0.6) pairs.push({ baseLine, line, likeness })
    }
  }
  const distance = (pair: (typeof pairs)[number]) => Math.abs(pair.baseLine - pair.line)
  return pairs
    .sort((a, b) => b.likeness - a.likeness || distance(a) - distance(b))
    .map(({ baseLine, line }) => [baseLine, line])
}

/**
 * Pairs the lines that are most alike, but keeps their order: if line 2 is paired with line 5, line
 * 3 can only be paired with a line after 5. Returns no pairs if that would take too long.
 */
export function pairsInOrder(
  baseLines: readonly (readonly string[])[],
  lines: readonly (readonly string[])[],
  budget: WorkBudget,
): [number, number][] {
  const width = lines.length + 1
  const cells = (baseLines.length + 1) * width
  const cost = lines.length * baseLines.flat().length + baseLines.length * lines.flat().length
  if (cost === 0 || cost > budget.steps / 4) return []
  budget.steps -= cost

  const best = new Float64Array(cells)
  const read = (cell: number) => best[cell] ?? 0
  const sharedBy = (i: number, j: number) => {
    const letters = lettersIn(at(baseLines, i))
    const shared = letters - lettersIn(withoutShared(at(baseLines, i), at(lines, j)))
    return shared / Math.max(letters, lettersIn(at(lines, j)))
  }
  for (let i = baseLines.length - 1; i >= 0; i--) {
    for (let j = lines.length - 1; j >= 0; j--) {
      const cell = i * width + j
      const paired = read(cell + width + 1) + sharedBy(i, j)
      best[cell] = Math.max(paired, read(cell + width), read(cell + 1))
    }
  }
  const pairs: [number, number][] = []
  let i = 0
  let j = 0
  while (i < baseLines.length && j < lines.length) {
    const cell = i * width + j
    if (read(cell) === read(cell + width)) i++
    else if (read(cell) === read(cell + 1)) j++
    else pairs.push([i++, j++])
  }
  return pairs
}

function lettersIn(words: readonly string[]): number {
  return words.reduce((sum, word) => sum + word.length, 0)
}

/** Removes the words that `others` also contains. A repeated word is removed as often as `others` contains it. */
export function withoutShared(words: readonly string[], others: readonly string[]): string[] {
  if (words.length === 0 || others.length === 0) return [...words]
  const counts = new Map<string, number>()
  for (const word of others) counts.set(word, (counts.get(word) ?? 0) + 1)
  return words.filter((word) => {
    const count = counts.get(word) ?? 0
    counts.set(word, count - 1)
    return count <= 0
  })
}
