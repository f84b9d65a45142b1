import { openThing } from '@fendles/app/base/frame/navigation/openThing'
import type { PlaceOnFendle } from '@fendles/client/reads/fendlePage'
import { count } from '@fendles/core/wording/count'
import { PlacesKindIcon } from '@fendles/design/glyphs/icons'
import { NamedRow } from '@fendles/design/rows/NamedRow'

type Props = { place: PlaceOnFendle; last?: boolean }

export function PlaceRow({ place: { id, name, address, notes }, last }: Props) {
  return (
    <NamedRow
      glyph={PlacesKindIcon}
      name={name}
      about={address ?? count(notes, 'note')}
      onPress={() => openThing({ thingId: id, kind: 'place' })}
      last={last}
    />
  )
}
