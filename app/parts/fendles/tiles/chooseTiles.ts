import { type CountedTile, fullestFirst } from './packTiles'

const MAX_TILES = 12

/** A fendle replaces another's tile only if it has 1.5 times as many notes, so that tiles don't keep changing. */
const REPLACE_RATIO = 1.5

export type ReplacedTile = { by: string; from: string }

type Before = {
  tiles: readonly string[]
  /** Keep these tiles, even if other fendles have far more notes. */
  areFixed: boolean
}

export function chooseTiles(
  fendles: readonly CountedTile[],
  before: Before,
): { chosen: Set<string>; replacedTiles: ReplacedTile[] } {
  const ranked = fendles.toSorted(fullestFirst)
  const shownBefore = ranked.filter(({ id }) => before.tiles.includes(id))
  const others = ranked.filter(({ id }) => !before.tiles.includes(id))
  const chosen = [...shownBefore, ...others].slice(0, MAX_TILES)
  const waiting = ranked.filter((fendle) => !chosen.includes(fendle))
  const replacedTiles: ReplacedTile[] = []
  for (const fendle of before.areFixed ? [] : waiting) {
    const weakest = chosen.reduce((least, tile) =>
      tile.itemCount < least.itemCount ? tile : least,
    )
    const isClearlyFuller =
      fendle.itemCount > weakest.itemCount && fendle.itemCount >= weakest.itemCount * REPLACE_RATIO
    if (!isClearlyFuller) break
    chosen.splice(chosen.indexOf(weakest), 1, fendle)
    replacedTiles.push({ by: fendle.id, from: weakest.id })
  }
  return { chosen: new Set(chosen.map(({ id }) => id)), replacedTiles }
}
