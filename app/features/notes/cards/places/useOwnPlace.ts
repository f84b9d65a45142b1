import { useRead } from '@fendles/app/base/library/useRead'
import { type OwnPlace, ownPlaceOf, ownPlaceRead } from '@fendles/client/reads/places/ownPlace'
import type { NoteId } from '@fendles/core/ids/recordId'
import type { NoteThing } from '../things/noteThings'

/**
 * The place described by the web page that the note links to, or else where the note was written.
 * Null if the note mentions places, because the places card shows those instead.
 */
export function useOwnPlace(noteId: NoteId, things: readonly NoteThing[]): OwnPlace | null {
  const { data: place } = useRead(ownPlaceRead(noteId), ownPlaceOf)
  return things.some(({ cardKind }) => cardKind === 'place') ? null : place
}
