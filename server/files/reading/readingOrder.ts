import { joinSpacedLetters } from './mendText'
import { type Page, type TextPiece, textPieces } from './textPieces'

/** In points. `y` is the distance from the bottom of the page. */
type Area = { left: number; right: number; y: number; height: number }
/** Slides and invoices often store the words on the right of a line first, such as a price before its label. */
type Run = { left: number; words: string[] }
type Line = Area & { runs: Run[] }

/** Words on the left of those before them are on a new line if they are further down than this. */
const MAX_SHIFT = 5

/** Old LaTeX files have fonts without a size. PDF.js then finds spaces between letters that TeX moved slightly apart. */
const MIN_SPACE_WIDTH = 0.5

/** Browsers indent lists by 30 points, often past the end of a short heading. */
const MAX_INDENTATION = 40

/** The height of text that is printed sideways, as tables often are. No line is above it, so it stays as stored. */
const TURNED = Number.POSITIVE_INFINITY

/**
 * Returns the words of a page, line by line as they are read. PDFs store text in the order in which it was drawn, and
 * browsers draw some elements after all others, such as list items that a style has positioned. So a line moves up into a
 * gap that the lines before it have left. Columns have no such gaps for each other's lines, and stay one after the other.
 */
export async function linesInReadingOrder(page: Page): Promise<string[]> {
  const lines: Line[] = []
  let last: Line | undefined
  const pieces = await textPieces(page)
  const words = pieces.filter((piece, index) => !isFalseSpace(piece, pieces[index + 1]))
  for (const line of storedLines(words)) {
    // A page number that is stored first doesn't tear a column apart.
    const isNext = last && last === lines.at(-1) && isAbove(last, line) && isInColumn(last, line)
    lines.splice(isNext ? lines.length : findGap(line, lines), 0, line)
    last = line
  }
  return lines.map(({ runs }) =>
    runs
      .sort((a, b) => a.left - b.left)
      .map(({ words }) => words.map(joinSpacedLetters).join('').trim())
      .join(' '),
  )
}

/** The index at which `line` fills a gap, or the end. */
function findGap(line: Line, lines: readonly Line[]): number {
  const gap = lines.findIndex((next, index) => {
    const previous = lines[index - 1]
    const isBetween = isAbove(line, next) && (!previous || isAbove(previous, line))
    return isBetween && isInColumn(line, next)
  })
  // Columns are read from left to right, so a line never moves in front of a column on its left.
  const isOnLeft = (other: Line) => other.right < line.left && !isAbove(line, other)
  return gap < 0 || lines.slice(gap).some(isOnLeft) ? lines.length : gap
}

function storedLines(pieces: readonly TextPiece[]): Line[] {
  const lines: Line[] = []
  let line: Line | null = null
  let last: (Area & Pick<TextPiece, 'dir'>) | null = null
  for (const { str, dir, transform, width, height, hasEOL } of pieces) {
    const [across, up, , , left, y] = transform
    const isUpright = across > 0 && up === 0
    const area = { left, right: left + width, y, height: isUpright ? height : TURNED }
    const isPrinted = str.trim() !== ''
    const previous = isPrinted ? last : null
    const isLeftToRight = isUpright && dir === 'ltr' && previous?.dir === 'ltr'
    const isOnLeft = isLeftToRight && area.right < previous.left
    const isLower = isOnLeft && previous.y - y > MAX_SHIFT
    // Not every line says where it ends.
    const isNext = previous && (isLower || isAbove(previous, area) || isAbove(area, previous))
    if (!line || isNext) {
      line = { ...area, runs: [] }
      lines.push(line)
    }
    if (isOnLeft || line.runs.length === 0) line.runs.push({ left, words: [] })
    line.runs.at(-1)?.words.push(str)
    if (isPrinted) {
      line.left = Math.min(line.left, area.left)
      line.right = Math.max(line.right, area.right)
      line.height = Math.max(line.height, area.height)
      last = { ...area, dir }
    }
    if (hasEOL) line = last = null
  }
  return lines
}

function isFalseSpace({ str, transform }: TextPiece, next: TextPiece | undefined): boolean {
  const [size, , , , left] = transform
  if (str !== ' ' || size <= 0 || size >= 1 || !next) return false
  return Math.abs(next.transform[4] - left) < MIN_SPACE_WIDTH
}

/** By more than the height of a line, because parts of a formula stay as stored. */
const isAbove = (a: Area, b: Area) => a.y - b.y > Math.max(a.height, b.height)

const isInColumn = (a: Area, b: Area) =>
  (a.left < b.right && b.left < a.right) || Math.abs(a.left - b.left) < MAX_INDENTATION
