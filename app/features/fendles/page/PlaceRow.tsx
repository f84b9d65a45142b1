import type { PlaceOnFendle } from '@fendles/client/reads/fendlePage'
import { count } from '@fendles/core/wording/count'
import { PlacesKindIcon } from '@fendles/design/glyphs/icons'
import { NamedRow } from '@fendles/design/rows/NamedRow'
import { openNotesNaming } from '../../../base/frame/navigation/openNotesNaming'

type Props = { place: PlaceOnFendle; last?: boolean }

/** A place of a fendle, on the way to the notes that name it. */
export function PlaceRow({ place: { id, name, address, notes }, last }: Props) {
  return (
    <NamedRow
      glyph={PlacesKindIcon}
      name={name}
      about={address ?? count(notes, 'note')}
      onPress={notes > 0 ? () => openNotesNaming(id) : undefined}
      last={last}
    />
  )
}
