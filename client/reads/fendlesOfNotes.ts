import type { NoteId, ThingId } from '@fendles/core/ids/recordId'

type FendleIds = ReadonlyMap<string, readonly string[]>
type NoteWithThing = { noteId: NoteId; thingId: ThingId | null }

/** The fendles of each entry's note and then those of its thing. Notes on none are left out. */
export function fendleIdsForNoteRows(
  entries: readonly NoteWithThing[],
  ofNotes: FendleIds,
  ofThings: FendleIds,
): Map<string, string[]> {
  const fendleIds = new Map<string, string[]>()
  for (const { noteId, thingId } of entries) {
    const ids = joined(ofNotes.get(noteId), thingId === null ? [] : ofThings.get(thingId))
    if (ids.length > 0) fendleIds.set(noteId, ids)
  }
  return fendleIds
}

/** The fendles of every note and then those of all its things. */
export function allFendleIdsForNoteRows(
  ofNotes: FendleIds,
  links: readonly { noteId: NoteId; thingId: ThingId }[],
  ofThings: FendleIds,
): Map<string, string[]> {
  const fendleIds = new Map([...ofNotes].map(([noteId, ids]) => [noteId, [...ids]]))
  for (const { noteId, thingId } of links) {
    const added = ofThings.get(thingId)
    if (added) fendleIds.set(noteId, joined(fendleIds.get(noteId), added))
  }
  return fendleIds
}

function joined(own: readonly string[] = [], added: readonly string[] = []): string[] {
  return [...own, ...added.filter((id) => !own.includes(id))]
}
