import { at } from '@fendles/core/values/at'
import { compareTexts } from '@fendles/core/values/compareTexts'
import { groupBy } from '@fendles/core/values/groupBy'
import { span } from '@fendles/design/grid'

/** `from` is the minimum number of notes. The largest tile's `maxRowHeight` applies to all rows. */
const sizes = {
  S: { from: 0, maxRowHeight: 64 },
  M: { from: 10, maxRowHeight: 137 },
  L: { from: 25, maxRowHeight: 210 },
}

export type FendleTileSize = keyof typeof sizes

/** A tile that grew at 10 notes only shrinks below 9, so that its size doesn't keep changing. */
const SHRINK_RATIO = 0.9

/** The heights of the rows with the largest fendles. All other rows have the height `LOW_ROW`. */
const ROW_HEIGHTS = [sizes.L.maxRowHeight, sizes.M.maxRowHeight]
const LOW_ROW = sizes.S.maxRowHeight

export type CountedTile = { id: string; itemCount: number }

/** The width in a grid of six columns. */
type TileSpan = 2 | 4 | 6
export type TileRow = { minHeight: number; tiles: { id: string; span: TileSpan }[] }

type Slot = { row: number; span: TileSpan; minHeight: number }

export function fendleTileSize(itemCount: number, before: FendleTileSize = 'S'): FendleTileSize {
  const size = itemCount >= sizes.L.from ? 'L' : itemCount >= sizes.M.from ? 'M' : 'S'
  const shrinks = sizes[size].from < sizes[before].from
  return shrinks && itemCount >= sizes[before].from * SHRINK_RATIO ? before : size
}

/**
 * Arranges tiles in rows of one or two. Fendles with more notes get larger tiles. Rows keep the order of `tiles` as far
 * as possible. The wide tile alternates between left and right.
 */
export function packTiles(tiles: readonly (CountedTile & { size: FendleTileSize })[]): TileRow[] {
  const maxRowHeight = Math.max(...tiles.map(({ size }) => sizes[size].maxRowHeight))
  const slots = slotsBySize(tiles.length, maxRowHeight)
  const ranked = tiles.toSorted(fullestFirst)
  const rows = groupBy(
    tiles.map((tile) => ({ id: tile.id, ...at(slots, ranked.indexOf(tile)) })),
    ({ row }) => row,
  )
  return [...rows.values()].map((row, index) => {
    const wideFirst = row.toSorted((a, b) => b.span - a.span)
    return {
      minHeight: at(row, 0).minHeight,
      tiles: index % 2 === 0 ? wideFirst : wideFirst.reverse(),
    }
  })
}

export function fullestFirst(a: CountedTile, b: CountedTile): number {
  return b.itemCount - a.itemCount || compareTexts(a.id, b.id)
}

function slotsBySize(tiles: number, maxRowHeight: number): Slot[] {
  const rows = Array.from({ length: Math.ceil(tiles / 2) }, (_, row) => {
    const minHeight = Math.min(ROW_HEIGHTS[row] ?? LOW_ROW, maxRowHeight)
    const isFull = row === 0 && tiles % 2 === 1
    const spans: TileSpan[] = isFull ? [6] : [4, 2]
    return spans.map((span) => ({ row, span, minHeight }))
  })
  const area = ({ span: columns, minHeight }: Slot) => span(columns) * minHeight
  return rows.flat().sort((a, b) => area(b) - area(a) || a.row - b.row)
}
