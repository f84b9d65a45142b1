import { FendleTile } from '@fendles/app/parts/fendles/FendleTile'
import { FendleTileRows } from '@fendles/app/parts/fendles/tiles/FendleTileRows'
import { pigmentOfStoredColour } from '@fendles/design/colour/fendleColour'
import { takenTileWording } from './arrangeTiles'
import type { HomeSort } from './homeSorts'
import { SmallerFendles } from './SmallerFendles'
import { useArrangement } from './useArrangement'
import type { HomeFendle } from './useHomeFendles'

type Props = { fendles: readonly HomeFendle[]; sort: HomeSort }

export function FendleGrid({ fendles, sort }: Props) {
  const { rows, smaller, replacedTiles } = useArrangement(fendles, sort, {
    areCounted: fendles.every(({ areCounted }) => areCounted),
  })
  const byId = new Map(fendles.map((fendle) => [fendle.id, fendle]))
  return (
    <>
      <FendleTileRows
        rows={rows}
        renderTile={(id, look) => {
          const fendle = byId.get(id)
          if (!fendle) return null
          const { newNotes } = fendle
          const pigment = pigmentOfStoredColour(fendle.color)
          return <FendleTile fendle={fendle} pigment={pigment} newNotes={newNotes} {...look} />
        }}
      />
      {smaller.length > 0 && (
        <SmallerFendles
          fendles={smaller.flatMap((id) => byId.get(id) ?? [])}
          news={replacedTiles.map((tile) => takenTileWording(tile, byId))}
        />
      )}
    </>
  )
}
