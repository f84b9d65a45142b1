import {
  type HeldAnnotation,
  type HeldBlock,
  type HeldMap,
  type HeldRange,
  type HeldText,
  heldStretch,
} from './heldText'

/**
 * Widens all ranges that would split a character. For example, "\r\n" is one character, so a range that ends after "\r"
 * also gets the "\n". `contribution` keeps the text of the original range. Blocks that overlap afterwards are merged.
 */
export function widenToCharacters(held: HeldText, boundaries: ReadonlySet<number>): HeldText {
  const isWhole = ({ start, end }: HeldRange) => boundaries.has(start) && boundaries.has(end)
  const widened = ({ start, end }: HeldRange): HeldRange => {
    const range = { start, end }
    while (!boundaries.has(range.start)) range.start--
    while (!boundaries.has(range.end)) range.end++
    return range
  }
  const textOf = ({ start, end }: HeldRange) => held.text.slice(start, end)

  const widenMap = (map: HeldMap): HeldMap =>
    isWhole(map.range)
      ? map
      : { ...map, range: widened(map.range), contribution: textOf(map.range) }
  const widenAnnotation = (annotation: HeldAnnotation): HeldAnnotation => {
    const { range, metadata } = annotation
    if (isWhole(range)) return annotation
    const contribution = textOf(range)
    return { ...annotation, range: widened(range), metadata: { ...metadata, contribution } }
  }

  const blocks: HeldBlock[] = []
  for (const block of held.blocks) {
    const annotations = block.annotations?.map(widenAnnotation)
    const { start, end } = widened(block)
    const last = blocks.at(-1)
    if (!last || start >= last.end) {
      const widenedBlock = { ...block, ...heldStretch(held, { start, end }) }
      blocks.push(annotations ? { ...widenedBlock, annotations } : widenedBlock)
      continue
    }
    blocks[blocks.length - 1] = {
      ...heldStretch(held, { start: last.start, end: Math.max(last.end, end) }),
      // "part" is for merged blocks of different kinds.
      kind: last.kind === block.kind ? last.kind : 'part',
      annotations: [...(last.annotations ?? []), ...(annotations ?? [])],
    }
  }
  return { ...held, blocks, maps: held.maps.map(widenMap) }
}
