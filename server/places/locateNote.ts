import { isoNow } from '@fendles/core/dates/rowTime'
import type { NoteId } from '@fendles/core/ids/recordId'
import { type Coordinates, hasResolvedCoords } from '@fendles/core/places/mapRegion'
import { notes } from '@fendles/core/schema/notes'
import { note_sources } from '@fendles/core/schema/noteTables'
import { refreshNote } from '../notes/changeNoteText'
import type { AccountRows } from '../storage/accountRows'
import { positionOfNote } from './placeInLink'
import { nearestTown } from './towns'

/**
 * Sets the position of a note that contains nothing but coordinates or a map link. Removes the position when the note
 * gets other text.
 */
export async function locateNote(rows: AccountRows, noteId: NoteId): Promise<void> {
  const change = findPositionChange(rows, noteId)
  if (!change) return
  const { position, before } = change
  // A label other than the nearest town means that the person has set the position themselves.
  if (before.point && before.label !== (await labelOf(rows, before.point))) return
  const label = position && (await labelOf(rows, position))
  // The text may have changed in the meantime.
  const latest = findPositionChange(rows, noteId)
  if (latest?.position?.lat !== position?.lat || latest?.position?.lng !== position?.lng) return
  rows.update(notes, noteId, {
    lat: position?.lat ?? null,
    lng: position?.lng ?? null,
    place_label: label,
    updated_at: isoNow(),
  })
}

/** The position that the note should have, and its current one. Null if nothing has to change. */
function findPositionChange(rows: AccountRows, noteId: NoteId) {
  const note = refreshNote(rows, noteId, isoNow())
  if (!note) return null
  const pageTitle = rows.find(note_sources, noteId)?.title ?? null
  const position = positionOfNote(note, pageTitle)
  const isUnchanged = note.lat === (position?.lat ?? null) && note.lng === (position?.lng ?? null)
  if (isUnchanged) return null
  const point = hasResolvedCoords(note) ? { lat: note.lat, lng: note.lng } : null
  return { position, before: { point, label: note.place_label } }
}

async function labelOf({ account }: AccountRows, position: Coordinates): Promise<string | null> {
  return (await nearestTown(account, position))?.name ?? null
}
