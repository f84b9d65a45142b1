import type { getDocumentProxy } from 'unpdf'

type Page = Awaited<ReturnType<Awaited<ReturnType<typeof getDocumentProxy>>['getPage']>>
type Piece = Extract<
  Awaited<ReturnType<Page['getTextContent']>>['items'][number],
  { hasEOL: boolean }
>
/** In points. `y` is the distance from the bottom of the page. */
type Area = { left: number; right: number; y: number; height: number }
type Line = Area & { words: string[] }

/** Browsers indent lists by 30 points, often past the end of a short heading. */
const MAX_INDENTATION = 40

/** The height of text that is printed sideways, as tables often are. No line is above it, so it stays as stored. */
const TURNED = Number.POSITIVE_INFINITY

/**
 * Returns the words of a page, line by line as they are read. PDFs store text in the order in which it was drawn, and
 * browsers draw some elements after all others, such as list items that a style has positioned. So a line moves up into a
 * gap that the lines before it have left. Columns have no such gaps for each other's lines, and stay one after the other.
 */
export async function linesInReadingOrder(page: Page): Promise<string[][]> {
  const { items } = await page.getTextContent()
  const lines: Line[] = []
  let last: Line | undefined
  for (const line of storedLines(items.filter((item) => 'str' in item))) {
    // A page number that is stored first doesn't tear a column apart.
    const isNext = last && last === lines.at(-1) && isAbove(last, line) && isInColumn(last, line)
    lines.splice(isNext ? lines.length : findGap(line, lines), 0, line)
    last = line
  }
  return lines.map(({ words }) => words)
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

function storedLines(pieces: readonly Piece[]): Line[] {
  const lines: Line[] = []
  let line: Line | null = null
  let last: Area | null = null
  for (const { str, transform, width, height, hasEOL } of pieces) {
    const [across, up, , , left, y] = transform
    const isUpright = across > 0 && up === 0
    const area = { left, right: left + width, y, height: isUpright ? height : TURNED }
    const isPrinted = str.trim() !== ''
    // Not every line says where it ends.
    const isNext = isPrinted && last && (isAbove(last, area) || isAbove(area, last))
    if (!line || isNext) {
      line = { ...area, words: [] }
      lines.push(line)
    }
    line.words.push(str)
    if (isPrinted) {
      line.left = Math.min(line.left, area.left)
      line.right = Math.max(line.right, area.right)
      line.height = Math.max(line.height, area.height)
      last = area
    }
    if (hasEOL) line = last = null
  }
  return lines
}

/** By more than the height of a line, because parts of a formula stay as stored. */
const isAbove = (a: Area, b: Area) => a.y - b.y > Math.max(a.height, b.height)

const isInColumn = (a: Area, b: Area) =>
  (a.left < b.right && b.left < a.right) || Math.abs(a.left - b.left) < MAX_INDENTATION
