import { chooseTiles, type TakenTile } from '@fendles/app/parts/fendles/tiles/chooseTiles'
import {
  packTiles,
  type TileBand,
  type TileRow,
  tileBand,
} from '@fendles/app/parts/fendles/tiles/packTiles'
import { type HomeSort, type SortedTile, sortTiles } from './homeSorts'

/** Where each fendle, or each kind of things, stands on Home. */
export type Arrangement = {
  rows: TileRow[]
  bands: Map<string, TileBand>
  /** Those without a tile, from A to Z. */
  smaller: string[]
  taken: TakenTile[]
}

/** `before` keeps tiles and their sizes from changing with every note. */
export function arrangeTiles(
  all: readonly SortedTile[],
  sort: HomeSort,
  before?: Arrangement,
): Arrangement {
  const tilesBefore = [...(before?.bands.keys() ?? [])]
  const { chosen, taken } = chooseTiles(all, { tiles: tilesBefore, areFixed: sort === 'mine' })
  const tiles = sortTiles(
    all.filter(({ id }) => chosen.has(id)),
    sort,
  ).map((tile) => ({
    ...tile,
    band: tileBand(tile.held, before?.bands.get(tile.id)),
  }))
  const others = all.filter(({ id }) => !chosen.has(id))
  return {
    rows: packTiles(tiles),
    bands: new Map(tiles.map(({ id, band }) => [id, band])),
    smaller: sortTiles(others, 'az').map(({ id }) => id),
    taken,
  }
}

/** Tells someone who misses a tile where its fendle went. */
export function takenTileWording(
  { by, from }: TakenTile,
  fendles: ReadonlyMap<string, { name: string }>,
): string {
  const [taker, leaver] = [by, from].map((id) => fendles.get(id)?.name)
  return `${taker} took a tile · ${leaver} is in the list`
}

/** What the person decides of the order: their own, or the names. Notes change only the others. */
export function chosenOrder(tiles: readonly SortedTile[], sort: HomeSort): string[] {
  if (sort === 'mine') return tiles.map(({ id }) => id)
  const hasNames = sort === 'az' || sort === 'za'
  return tiles.map(({ id, name }) => (hasNames ? `${id} ${name}` : id)).sort()
}
