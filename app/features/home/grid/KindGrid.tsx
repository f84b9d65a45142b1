import { FendleTileRows } from '@fendles/app/parts/fendles/tiles/FendleTileRows'
import { NotesTile, type TileStyle } from '@fendles/app/parts/fendles/tiles/NotesTile'
import { openShelf } from '@fendles/app/parts/things/openShelf'
import { shelfNouns } from '@fendles/app/parts/things/shelfNouns'
import { stationPigment } from '@fendles/design/colour/fendleColour'
import { kindGlyphs } from '@fendles/design/glyphs/kindGlyphs'
import { kindPigments } from '@fendles/design/kinds'
import { useTheme } from '@fendles/design/theme/useTheme'
import type { HomeSort } from './homeSorts'
import { useArrangement } from './useArrangement'
import type { KindTile } from './useHomeKinds'

type Props = { kinds: readonly KindTile[]; sort: HomeSort }

export function KindGrid({ kinds, sort }: Props) {
  const { rows } = useArrangement(kinds, sort, { areCounted: true })
  return (
    <FendleTileRows
      rows={rows}
      renderTile={(id, look) => {
        const kind = kinds.find((other) => other.id === id)
        return kind && <ShelfTile kind={kind} {...look} />
      }}
    />
  )
}

function ShelfTile({ kind, ...look }: TileStyle & { kind: KindTile }) {
  const { id, name, itemCount } = kind
  const { secondary } = useTheme().color
  const Glyph = kindGlyphs[id]
  const station = kindPigments[id]
  return (
    <NotesTile
      {...look}
      name={name}
      itemCount={itemCount}
      noun={shelfNouns[id]}
      pigment={station && stationPigment(station)}
      renderIcon={(size) => <Glyph size={size} color={secondary} />}
      onPress={() => openShelf(id)}
      testID={`kind-tile-${id}`}
    />
  )
}
