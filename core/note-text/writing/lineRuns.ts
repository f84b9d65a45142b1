/*
 * Writes each line of a paragraph on its own, then checks whether markers on different lines pair
 * up when the lines are parsed together. The lines to check, either all or just the doubtful ones,
 * go through a memoized search for other spellings, and its fixes replace entries of the text.
 * Escapes for block starts are not added here. The search assumes a fence mode for them, and its
 * result holds only if the returned mode is used when they are added.
 */
import type { Inline } from '../document'
import type { WrittenLine } from '../lines/carefulLine'
import { spellLine } from '../lines/inlineWriter'
import { UnwritableLineError, writeLine } from '../lines/lineWriter'
import { OPEN } from '../lines/openKinds'
import { contextKey, type WriteContext } from '../lines/writeContext'
import { writerMemo } from '../lines/writerMemory'
import { demoteMarks } from '../marks/markNodes'
import { tidyInlines } from '../tidyInlines'
import { type FenceMode, RUN_BUDGET, sizeOfRun } from './lineStartEscapes'
import { alternativeSpelling, findLineSpellings, type RunFixes, type RunLine } from './runSearch'

const runMemo = writerMemo<RunFixes>(400_000, ({ fixes }) => 1 + (fixes?.length ?? 0))

/** If a line may parse wrongly, this many lines above and below it are checked too. */
const READ_BACK_WINDOW = 2

const OPENING_CHARACTERS: readonly [number, RegExp][] = [
  [OPEN.emphasis, /[*_~]/],
  [OPEN.code, /`/],
  [OPEN.link, /[[\]()]/],
  [OPEN.angle, /[<>]/],
  [OPEN.backslash, /\\$/],
]
/** These constructs change how text between their markers is parsed, so the lines in between are checked too. */
const SPANNING = OPEN.code | OPEN.link | OPEN.angle

/**
 * Writes the lines of a paragraph so that they parse correctly together. For example, a single "*" is plain text,
 * unless it forms a pair with a "*" on another line.
 */
export function renderLineRun(
  lines: readonly Inline[][],
  context: WriteContext,
): { text: string[]; fence: FenceMode } {
  const written = lines.map((line) => writeLine(line, context))
  const text = written.map((line) => line.text)
  // A single line has no other line to pair with, and without an opening marker there is nothing
  // to close.
  const mayPair = lines.length > 1 && written.some((line) => line.open !== 0)
  // The search compares written and parsed lines by index, so a line break inside one text would
  // shift all the lines after it.
  const isOneLineEach = !text.some((line) => line.includes('\n'))
  if (context.trusted || !mayPair || !isOneLineEach) return { text, fence: 'careful' }

  // Holds indexes in `lines`. The search numbers its lines from 0, so its results are mapped back
  // through this array.
  const chosen =
    sizeOfRun(text) <= RUN_BUDGET.whole ? [...text.keys()] : linesToReadBack(text, written)
  const runLines = chosen.flatMap((index) => {
    const [line, result] = [lines[index], written[index]]
    return line && result ? [runLineOf(line, result, context)] : []
  })
  // Too much to parse again: lines with an opening marker are written in mode "all" without a
  // check, and the others stay as they are.
  if (sizeOfRun(runLines.map((line) => line.text)) > RUN_BUDGET.read) {
    runLines.forEach(({ hasOpen, plain, context: lineContext }, at) => {
      if (!hasOpen) return
      text[chosen[at] ?? 0] = spellLine(plain, {
        context: lineContext,
        mode: 'all',
        style: 'star',
      }).text
    })
    return { text, fence: 'careful' }
  }
  const { fence, fixes } = runMemo.remember(runKey(runLines), () => findLineSpellings(runLines))
  // Failure counts only if the whole paragraph was checked, as a selection lacks the text around
  // it. Otherwise the lines stay as first written.
  if (!fixes && context.exact && chosen.length === lines.length) {
    throw new UnwritableLineError('Together, the lines would be parsed as something else')
  }
  for (const { line, slot } of fixes ?? []) {
    const fixed = runLines[line]
    const spelling = fixed && alternativeSpelling(fixed, slot)
    if (spelling) text[chosen[line] ?? 0] = spelling
  }
  return { text, fence }
}

/** The lines that a "*" or other marker on another line may affect, and the lines around them. */
function linesToReadBack(
  texts: readonly string[],
  written: readonly Pick<WrittenLine, 'open'>[],
): number[] {
  const open = written.reduce((kinds, line) => kinds | line.open, 0)
  const reached = new Set<number>()
  for (const [kind, characters] of OPENING_CHARACTERS) {
    if (!(open & kind)) continue
    const suspects = [...texts.keys()].filter((index) => characters.test(texts[index] ?? ''))
    const between = kind & SPANNING ? range(suspects[0] ?? 0, suspects.at(-1) ?? 0) : suspects
    for (const index of between) reached.add(index)
  }
  const chosen = new Set<number>()
  for (const index of reached) {
    for (const near of range(index - READ_BACK_WINDOW, index + READ_BACK_WINDOW)) {
      if (near >= 0 && near < texts.length) chosen.add(near)
    }
  }
  // The set is filled kind by kind, so its order can differ from that of the paragraph, in which
  // the search must join the lines.
  return [...chosen].sort((a, b) => a - b)
}

function range(first: number, last: number): number[] {
  return Array.from({ length: last - first + 1 }, (_, index) => first + index)
}

function runLineOf(line: Inline[], written: WrittenLine, context: WriteContext): RunLine {
  const reads = written.reads ?? line
  return {
    text: written.text,
    hasOpen: written.open !== 0,
    reads,
    plain: tidyInlines(written.demoted ? demoteMarks(reads) : reads),
    context: written.context ?? context,
    style: written.style ?? 'star',
  }
}

/**
 * Style, open markers and context belong in the key because the search depends on them, so equal
 * texts can need different fixes.
 */
function runKey(lines: readonly RunLine[]): string {
  const states = lines.map(
    ({ style, hasOpen, context }) => `${style}${hasOpen ? '!' : ''}${contextKey(context)}`,
  )
  return `${states.join()}\u0000${lines.map((line) => line.text).join('\n')}`
}
