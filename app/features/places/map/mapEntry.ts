import type { MappedNote, MappedPlace } from '@fendles/client/reads/places/placesOnMap'
import type { FendleId, NoteId, ThingId } from '@fendles/core/ids/recordId'
import { haversineMeters } from '@fendles/core/places/distance'
import { type Coordinates, hasResolvedCoords } from '@fendles/core/places/mapRegion'
import { cleanPlaceName } from '@fendles/core/places/placeWording'

export type PlacesView = 'map' | 'list'

/** An entry of the map or the list: a saved place, or a note with a location. */
export type MapEntry = {
  name: string
  address: string | null
  /** Null if the location is unknown. */
  at: Coordinates | null
  /** The distance from the person in metres. Null if either location is unknown. */
  distance: number | null
  createdAt: string
  /** The first fendle gives the entry its colour. */
  fendles: readonly FendleId[]
} & (
  | { kind: 'place'; id: ThingId; subtype: string | null; state: string | null }
  | { kind: 'note'; id: NoteId }
)

export function mapEntries(
  places: readonly MappedPlace[],
  notes: readonly MappedNote[],
): MapEntry[] {
  return [
    ...places.map(
      (place): MapEntry => ({
        kind: 'place',
        id: place.id,
        name: cleanPlaceName(place),
        address: place.formattedAddress,
        subtype: place.subtype,
        state: place.state,
        ...commonFields(place),
      }),
    ),
    ...notes.map(
      (note): MapEntry => ({
        kind: 'note',
        id: note.id,
        name: note.title,
        address: note.placeLabel,
        ...commonFields(note),
      }),
    ),
  ]
}

function commonFields(row: MappedPlace | MappedNote) {
  return {
    at: hasResolvedCoords(row) ? { lat: row.lat, lng: row.lng } : null,
    distance: null,
    createdAt: row.createdAt,
    fendles: row.fendles.map(({ fendleId }) => fendleId),
  }
}

export function withDistances(
  entries: readonly MapEntry[],
  position: Coordinates | null,
): readonly MapEntry[] {
  if (!position) return entries
  return entries.map((entry) =>
    entry.at ? { ...entry, distance: haversineMeters(position, entry.at) } : entry,
  )
}
