import { stationPigment } from '@fendles/design/colour/fendleColour'
import { kindGlyphs } from '@fendles/design/glyphs/kindGlyphs'
import { kindPigments } from '@fendles/design/kinds'
import { useTheme } from '@fendles/design/theme/useTheme'
import { openNotesOfKind } from '../../../base/frame/navigation/openNoteList'
import { FendleTileRows } from '../../../parts/fendles/tiles/FendleTileRows'
import { NotesTile, type TileLook } from '../../../parts/fendles/tiles/NotesTile'
import type { KindTile } from './homeKinds'
import type { HomeSort } from './homeSorts'
import { useArrangement } from './useArrangement'

type Props = { kinds: readonly KindTile[]; sort: HomeSort }

export function KindGrid({ kinds, sort }: Props) {
  const { rows } = useArrangement(kinds, sort, { areCounted: true })
  return (
    <FendleTileRows
      rows={rows}
      renderTile={(id, look) => {
        const kind = kinds.find((other) => other.id === id)
        return kind && <NotesOfKindTile kind={kind} {...look} />
      }}
    />
  )
}

function NotesOfKindTile({ kind, ...look }: TileLook & { kind: KindTile }) {
  const { id, name, noteCount } = kind
  const { secondary } = useTheme().color
  const Glyph = kindGlyphs[id]
  const station = kindPigments[id]
  return (
    <NotesTile
      {...look}
      name={name}
      noteCount={noteCount}
      pigment={station && stationPigment(station)}
      drawSign={(size) => <Glyph size={size} color={secondary} />}
      onPress={() => openNotesOfKind(id)}
      testID={`kind-tile-${id}`}
    />
  )
}
