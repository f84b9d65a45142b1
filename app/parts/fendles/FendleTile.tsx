import { AppText } from '@fendles/design'
import type { FendlePigment } from '@fendles/design/colour/fendleColour'
import { openFendle } from '../../base/frame/navigation/openFendle'
import { NotesTile, type TileLook } from './tiles/NotesTile'

type Props = TileLook & {
  /** `held` is null until the notes have been counted. */
  fendle: { id: string; name: string; icon: string | null; held: number | null }
  pigment: FendlePigment | null
  /** How many notes arrived since the person last opened the fendle. */
  newNotes?: number
}

export function FendleTile({ fendle, ...look }: Props) {
  const { id, name, icon, held } = fendle
  return (
    <NotesTile
      {...look}
      name={name}
      held={held}
      drawSign={(size) =>
        icon && (
          <AppText style={{ fontSize: size, lineHeight: Math.round(size * 1.25) }}>{icon}</AppText>
        )
      }
      onPress={() => openFendle(id)}
      testID={`fendle-tile-${id}`}
    />
  )
}
