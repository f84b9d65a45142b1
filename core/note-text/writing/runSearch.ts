import type { Inline } from '../document'
import { readsBackAs } from '../lines/carefulLine'
import { type EmphasisStyle, type Spelling, spellLine } from '../lines/inlineWriter'
import type { WriteContext } from '../lines/writeContext'
import { readParagraphRun } from '../reading/inlineReader'
import { inlinesEqual } from '../tidyInlines'
import { escapeBlockStart, type FenceMode } from './lineStartEscapes'

export type RunLine = {
  /** The line as Markdown, written without regard to the other lines. */
  text: string
  /** Whether it contains an opening marker that another line could close. */
  hasOpen: boolean
  /** What the line must parse as. */
  reads: Inline[]
  /** The nodes to write to get `reads`. For an underline, that can be just the text "++word++". */
  plain: Inline[]
  context: WriteContext
  style: EmphasisStyle
}

/** `fixes` is null if no way to write the lines was found that parses correctly. */
export type RunFixes = { fence: FenceMode; fixes: Fix[] | null }

/** Writes a line differently, such as with more escapes. `slot` is an index in `spellingsOf`. */
type Fix = { line: number; slot: number }

/** In the first passes only one line changes at a time, to avoid unnecessary escapes. */
const ONE_LINE_PASSES = 8
const SEARCH_PASSES = 16

/** The spellings that use "*" for emphasis. */
const STAR_SLOTS = [0, 1, 2]
const ALL_SLOTS = [0, 1, 2, 3, 4, 5, 6]
const FALLBACK_SLOT_ORDER = [0, 2, 3, 5, 6, 1, 4]

/**
 * Looks for lines to write differently, so that the whole paragraph parses correctly. Lines that
 * parse correctly on their own may not do so together: a "*" in each of two lines forms a pair.
 */
export function findLineSpellings(lines: readonly RunLine[]): RunFixes {
  for (const fence of ['one', 'careful'] as const) {
    const fixes =
      changeUntilCorrect(lines, { fence, slots: STAR_SLOTS, mustParseAlone: false }) ??
      changeAllLines(lines, fence, () => [0])
    if (fixes) return { fence, fixes }
  }
  const fixes =
    changeUntilCorrect(lines, { fence: 'careful', slots: ALL_SLOTS, mustParseAlone: true }) ??
    changeAllLines(lines, 'careful', (line) =>
      FALLBACK_SLOT_ORDER.filter((slot) => parsesAlone(line, alternativeSpelling(line, slot))),
    )
  return { fence: 'careful', fixes }
}

/** Undefined if the line has no such spelling. */
export function alternativeSpelling(line: RunLine, slot: number): string | undefined {
  const spelling = spellingsOf(line)[slot]
  return spelling && spellLine(line.plain, spelling).text
}

function spellingsOf({ context, style }: RunLine): (Spelling | undefined)[] {
  const padded = { ...context, padBackslash: true }
  const isStar = style === 'star'
  return [
    { context, mode: 'all', style: 'star' },
    { context: padded, mode: 'minimal', style: 'star' },
    { context: padded, mode: 'all', style: 'star' },
    isStar ? undefined : { context, mode: 'all', style },
    isStar ? undefined : { context: padded, mode: 'minimal', style },
    isStar ? undefined : { context: padded, mode: 'all', style },
    { context, mode: 'ticks', style },
  ]
}

type Search = { fence: FenceMode; slots: readonly number[]; mustParseAlone: boolean }

/** Changes lines, the most suspicious first, until the paragraph parses correctly. Null if it never does. */
function changeUntilCorrect(lines: readonly RunLine[], search: Search): Fix[] | null {
  const texts = lines.map((line) => line.text)
  const untried = lines.map(() => [...search.slots])
  const slotByLine = new Map<number, number>()

  const change = (index: number): boolean => {
    const line = lines[index]
    const slots = untried[index] ?? []
    for (let slot = slots.shift(); line && slot !== undefined; slot = slots.shift()) {
      const text = alternativeSpelling(line, slot)
      if (text === undefined || text === texts[index]) continue
      if (search.mustParseAlone && !parsesAlone(line, text)) continue
      texts[index] = text
      slotByLine.set(index, slot)
      return true
    }
    return false
  }

  for (let pass = 0; pass < SEARCH_PASSES; pass++) {
    const wrong = findWrongLines(texts, lines, search.fence)
    if (wrong.length === 0) {
      const fixes = [...slotByLine].map(([line, slot]) => ({ line, slot }))
      return fixes.filter(({ line }) => texts[line] !== lines[line]?.text)
    }
    const order = sortBySuspicion(lines, wrong)
    const changed = pass < ONE_LINE_PASSES ? order.some(change) : order.filter(change).length > 0
    if (!changed) return null
  }
  return null
}

/** Changes every line to the first of its slots. Null if the paragraph still parses wrongly. */
function changeAllLines(
  lines: readonly RunLine[],
  fence: FenceMode,
  slotsOf: (line: RunLine) => number[],
): Fix[] | null {
  const fixes = lines.flatMap((line, index) => {
    const [slot] = slotsOf(line)
    return slot === undefined ? [] : [{ line: index, slot }]
  })
  const texts = lines.map((line) => line.text)
  for (const { line, slot } of fixes) {
    const fixed = lines[line]
    texts[line] = (fixed && alternativeSpelling(fixed, slot)) ?? texts[line] ?? ''
  }
  return findWrongLines(texts, lines, fence).length === 0 ? fixes : null
}

/** Puts lines with opening markers first, because they can break the lines after them. */
function sortBySuspicion(lines: readonly RunLine[], wrong: readonly number[]): number[] {
  const [first = 0] = wrong
  const open = [...lines.keys()].filter((index) => lines[index]?.hasOpen)
  const before = open.filter((index) => index < first).reverse()
  return [...new Set([...open.filter((index) => index === first), ...before, ...open, ...wrong])]
}

function findWrongLines(
  texts: readonly string[],
  lines: readonly RunLine[],
  fence: FenceMode,
): number[] {
  const escaped: string[] = []
  for (const text of texts) {
    const previous = escaped.at(-1)
    escaped.push(escapeBlockStart(text, { isFirst: escaped.length === 0, previous, fence }))
  }
  const read = readParagraphRun(escaped.join('\n'))
  const isWhole = read?.length === lines.length
  return [...lines.keys()].filter((index) => {
    const [line, nodes] = [lines[index], read?.[index]]
    return !isWhole || !line || !nodes || !inlinesEqual(nodes, line.reads)
  })
}

function parsesAlone(line: RunLine, text: string | undefined): boolean {
  return text !== undefined && readsBackAs(text, line.reads, line.context)
}
