import { parseThingRow, type SavedThing, type ThingRow } from './savedThings'

type Place = {
  lat: number | null
  lng: number | null
  googlePlaceId: string | null
  formattedAddress: string | null
}

/** Where in the note the thing was found. */
type Anchor = {
  anchorStart: number | null
  anchorEnd: number | null
  anchorHash: string | null
  anchorText: string | null
  foundIn: string | null
  foundInAttachmentId: string | null
}

/** A thing linked to a note, with its link and, for an event, its venue. */
export type NoteContextRow = ThingRow &
  Place &
  Anchor & {
    linkCreatedBy: string | null
    linkCreatedAt: string
    venueId: string | null
    venueName: string | null
    venueLat: number | null
    venueLng: number | null
    venueAddress: string | null
  }

export type Venue = {
  thingId: string
  name: string
  lat: number | null
  lng: number | null
  formattedAddress: string | null
}

export type NoteContextThing = Omit<SavedThing, 'fendleRootIds'> &
  Place & {
    placeClass: string | null
    link: Anchor & { createdBy: string | null; createdAt: string }
    venue: Venue | null
  }

export function buildNoteContextThing(row: NoteContextRow): NoteContextThing {
  const { fendleRootIds: _, ...thing } = parseThingRow(row)
  const { lat, lng, googlePlaceId, formattedAddress } = row
  const { anchorStart, anchorEnd, anchorHash, anchorText, foundIn, foundInAttachmentId } = row
  return {
    ...thing,
    lat,
    lng,
    googlePlaceId,
    formattedAddress,
    placeClass: thing.attributes.kind === 'place' ? (thing.attributes.placeClass ?? null) : null,
    link: {
      createdBy: row.linkCreatedBy,
      anchorStart,
      anchorEnd,
      anchorHash,
      anchorText,
      foundIn,
      foundInAttachmentId,
      createdAt: row.linkCreatedAt,
    },
    venue: thing.kind === 'event' ? venueOf(row) : null,
  }
}

function venueOf({
  venueId,
  venueName,
  venueLat,
  venueLng,
  venueAddress,
}: NoteContextRow): Venue | null {
  if (venueId === null) return null
  return {
    thingId: venueId,
    name: venueName ?? '',
    lat: venueLat,
    lng: venueLng,
    formattedAddress: venueAddress,
  }
}
