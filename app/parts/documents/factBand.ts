/** `live` means that the fact can become out of date, such as a price. */
export type Fact = { label: string; value: string; live?: boolean }

export type FactBand = {
  tiles: { label: string; value: string }[]
  overflow: string[]
}

const TILES = 2
const TILE_CHARACTERS = 12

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
