/** A fact about a thing. `live` means that it can become out of date, such as a price. */
export type Fact = { label: string; value: string; live?: boolean }

export type FactBand = {
  /** At most two facts that are short enough for tiles. */
  tiles: { label: string; value: string }[]
  /** The remaining values, which are shown in the line of facts. */
  overflow: string[]
}

const TILES = 2
const TILE_CHARACTERS = 12

/** Chooses which facts are shown as tiles. */
export function factBand(facts: readonly Fact[]): FactBand {
  const band: FactBand = { tiles: [], overflow: [] }
  for (const { label, value, live = false } of facts) {
    if (value.trim() === '') continue
    const fitsTile = !live && [...value].length <= TILE_CHARACTERS
    if (fitsTile && band.tiles.length < TILES) band.tiles.push({ label, value })
    else band.overflow.push(value)
  }
  return band
}
