import { isHeading, type ListItem } from './arrangeRows'
import type { ListRow } from './listTable'

type TileLine<Row extends ListRow> = {
  id: string
  tiles: readonly Row[]
  /** The list index of the first tile. */
  index: number
}

export type DrawnItem<Row extends ListRow> = ListItem<Row> | TileLine<Row>

export function isTileLine<Row extends ListRow>(item: DrawnItem<Row>): item is TileLine<Row> {
  return 'tiles' in item
}

/** Puts the rows into lines of up to `columns` tiles. Each group begins on a new line. */
export function tileLines<Row extends ListRow>(
  items: readonly ListItem<Row>[],
  columns: number,
): DrawnItem<Row>[] {
  const lines: DrawnItem<Row>[] = []
  let tiles: Row[] = []
  for (const [index, item] of items.entries()) {
    if (isHeading(item)) {
      lines.push(item)
      tiles = []
      continue
    }
    if (tiles.length % columns === 0) {
      tiles = []
      lines.push({ id: `tiles:${item.id}`, tiles, index })
    }
    tiles.push(item)
  }
  return lines
}
