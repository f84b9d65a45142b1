import { applyTextEdits, type TextEdit } from '../text-merge/textEdits'
import { firstIndex } from '../values/firstIndex'
import { openFenceAfter } from './codeFence'
import { type EffectKind, type LineEffect, lineEffectsIn } from './lineEffects'

/** Kinds that people write on purpose. They only matter in lines that nobody has changed. */
const MEANT_KINDS: ReadonlySet<EffectKind> = new Set([
  'closed-fence',
  'item',
  'no-item',
  'nested',
  'outdented',
])

/** Long texts are changed in parts, because the time for a part can grow with the square of its length. */
const MIN_PART_LENGTH = 10_000
/** Longer texts stay as they are, because a malicious one could take many seconds. */
const MAX_LENGTH = 1_500_000

/** Writes plain text from elsewhere so that its lines look the same in a note. */
export function separateLines(text: string): string {
  if (text.length > MAX_LENGTH) return text
  return partsOf(text)
    .map((part) => applyTextEdits(part, separatingEdits(part)))
    .join('')
}

/** Each part begins with a paragraph, below which lines look the same whatever is above it. */
function partsOf(text: string): string[] {
  const parts: string[] = []
  let [start, at] = [0, 0]
  let isBelowEmptyLine = false
  let fence: string | null = null
  for (const line of text.split('\n')) {
    const isParagraph = isBelowEmptyLine && fence === null && /^\p{L}/u.test(line)
    if (isParagraph && at - start >= MIN_PART_LENGTH) {
      parts.push(text.slice(start, at))
      start = at
    }
    fence = openFenceAfter(line, fence)
    isBelowEmptyLine = line === ''
    at += line.length + 1
  }
  return [...parts, text.slice(start)]
}

/** Preventing one effect can uncover others, as in a text with several lines of HTML. */
const MAX_PASSES = 10

/**
 * Escapes characters and adds empty lines, so that no line changes how the others look. Markdown that only affects its
 * own line stays, such as "# " or "- ". Effects for which `isMeant` returns true stay too.
 */
export function separatingEdits(
  text: string,
  isMeant: (effect: LineEffect) => boolean = ({ kind }) => MEANT_KINDS.has(kind),
): TextEdit[] {
  let edits: TextEdit[] = []
  for (let pass = 0; pass < MAX_PASSES; pass++) {
    const offsetBefore = offsetsBefore(edits)
    const known = new Set(edits.map(keyOf))
    const found = lineEffectsIn(applyTextEdits(text, edits))
      .map((effect) => movedEffect(effect, offsetBefore))
      .filter((effect) => !isMeant(effect) && !known.has(keyOf(effect.edit)))
    if (found.length === 0) break
    // Without this fence, everything below it is read differently.
    const fence = found.findIndex(({ kind, block }) => {
      return kind.endsWith('fence') || (kind === 'tag' && hasFence(text, block))
    })
    if (fence >= 0) found.length = fence + 1
    // One empty line also keeps the lines below it apart.
    const needed = found.filter(
      ({ kind, block }, index) =>
        kind !== 'attached' || found[index - 1]?.block.from !== block.from,
    )
    edits = [...edits, ...needed.map(({ edit }) => edit)].sort((a, b) => a.from - b.from)
  }
  return edits
}

const keyOf = ({ from, insert }: TextEdit) => `${from} ${insert}`

const hasFence = (text: string, { from, to }: LineEffect['block']) =>
  /`{3}|~{3}/.test(text.slice(from, to))

function movedEffect(effect: LineEffect, move: (offset: number) => number): LineEffect {
  const movedRange = <Range extends { from: number; to: number }>(range: Range) => ({
    ...range,
    from: move(range.from),
    to: move(range.to),
  })
  const { kind, line, block, edit } = effect
  return { kind, line: move(line), block: movedRange(block), edit: movedRange(edit) }
}

/** Returns a function that finds the offset that a character had before the edits. */
function offsetsBefore(edits: readonly TextEdit[]): (offset: number) => number {
  let growth = 0
  const grown = edits.map(({ from, to, insert }) => {
    const end = from + growth + insert.length
    growth += insert.length - (to - from)
    return { end, growth }
  })
  return (offset) => {
    const next = firstIndex(grown, ({ end }) => end > offset)
    return offset - (grown[next - 1]?.growth ?? 0)
  }
}
