import { chooseTiles, type ReplacedTile } from '@fendles/app/parts/fendles/tiles/chooseTiles'
import {
  type FendleTileSize,
  fendleTileSize,
  packTiles,
  type TileRow,
} from '@fendles/app/parts/fendles/tiles/packTiles'
import { type HomeSort, type SortedTile, sortTiles } from './homeSorts'

export type Arrangement = {
  rows: TileRow[]
  sizes: Map<string, FendleTileSize>
  /** The fendles without a tile, sorted by name. */
  smaller: string[]
  replacedTiles: ReplacedTile[]
}

/**
 * `before` is the previous arrangement. Its tiles aren't replaced or made smaller if the number of
 * notes has changed only a little.
 */
export function arrangeTiles(
  all: readonly SortedTile[],
  sort: HomeSort,
  before?: Arrangement,
): Arrangement {
  const tilesBefore = [...(before?.sizes.keys() ?? [])]
  const { chosen, replacedTiles } = chooseTiles(all, {
    tiles: tilesBefore,
    areFixed: sort === 'mine',
  })
  const tiles = sortTiles(
    all.filter(({ id }) => chosen.has(id)),
    sort,
  ).map((tile) => ({
    ...tile,
    size: fendleTileSize(tile.itemCount, before?.sizes.get(tile.id)),
  }))
  const others = all.filter(({ id }) => !chosen.has(id))
  return {
    rows: packTiles(tiles),
    sizes: new Map(tiles.map(({ id, size }) => [id, size])),
    smaller: sortTiles(others, 'az').map(({ id }) => id),
    replacedTiles,
  }
}

export function takenTileWording(
  { by, from }: ReplacedTile,
  fendles: ReadonlyMap<string, { name: string }>,
): string {
  const [taker, leaver] = [by, from].map((id) => fendles.get(id)?.name)
  return `${taker} took a tile · ${leaver} is in the list`
}

/**
 * The result changes if the tiles must be rearranged immediately: when a tile is added or removed, when the person
 * moves a tile in their own order, or when a name changes while the tiles are sorted by name.
 */
export function rearrangementKey(tiles: readonly SortedTile[], sort: HomeSort): string[] {
  if (sort === 'mine') return tiles.map(({ id }) => id)
  const hasNames = sort === 'az' || sort === 'za'
  return tiles.map(({ id, name }) => (hasNames ? `${id} ${name}` : id)).sort()
}
