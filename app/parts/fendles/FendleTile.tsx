import { AppText } from '@fendles/design'
import type { FendlePigment } from '@fendles/design/colour/fendleColour'
import { openFendle } from '../../base/frame/navigation/openFendle'
import { NotesTile, type TileStyle } from './tiles/NotesTile'

type Props = TileStyle & {
  /** `itemCount` is null until the notes have been counted. */
  fendle: { id: string; name: string; icon: string | null; itemCount: number | null }
  pigment: FendlePigment | null
  newNotes?: number
}

export function FendleTile({ fendle, ...look }: Props) {
  const { id, name, icon, itemCount } = fendle
  return (
    <NotesTile
      {...look}
      name={name}
      itemCount={itemCount}
      renderIcon={(size) =>
        icon && (
          <AppText style={{ fontSize: size, lineHeight: Math.round(size * 1.25) }}>{icon}</AppText>
        )
      }
      onPress={() => openFendle(id)}
      testID={`fendle-tile-${id}`}
    />
  )
}
