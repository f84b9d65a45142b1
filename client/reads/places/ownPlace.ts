import type { NoteId } from '@fendles/core/ids/recordId'
import { enrichmentOf } from '@fendles/core/links/enrichment'
import { hasResolvedCoords } from '@fendles/core/places/mapRegion'
import { Sql } from '@fendles/core/schema/sql'
import { makeRead, type Read } from '../makeRead'

type OwnPlaceRow = {
  title: string | null
  lat: number | null
  lng: number | null
  placeLabel: string | null
  enrichment: string | null
}

/** The place described by the web page that a note links to, or else the note's own location. */
export type OwnPlace = {
  name: string
  lat: number | null
  lng: number | null
  formattedAddress: string | null
}

export function ownPlaceRead(noteId: NoteId): Read<OwnPlaceRow> {
  return makeRead(
    Sql`SELECT title, lat, lng, place_label AS placeLabel, enrichment FROM items WHERE id = ?`,
    [noteId],
  )
}

export function ownPlaceOf([note]: readonly OwnPlaceRow[]): OwnPlace | null {
  if (!note) return null
  const page = enrichmentOf(note.enrichment) ?? {}
  const onPage = { lat: numberOf(page.lat), lng: numberOf(page.lng) }
  const point = [onPage, note].find(hasResolvedCoords) ?? null
  const isPlacePage = textOf(page.kind).toLowerCase() === 'place'
  const address = (isPlacePage && textOf(page.description)) || textOf(note.placeLabel)
  if (!point && !address) return null
  const coordinates = point ? `${point.lat.toFixed(4)}, ${point.lng.toFixed(4)}` : ''
  return {
    name: textOf(note.title) || textOf(page.title) || address || coordinates,
    lat: point?.lat ?? null,
    lng: point?.lng ?? null,
    formattedAddress: address || null,
  }
}

const textOf = (value: unknown) => (typeof value === 'string' ? value.trim() : '')
const numberOf = (value: unknown) => (typeof value === 'number' ? value : null)
