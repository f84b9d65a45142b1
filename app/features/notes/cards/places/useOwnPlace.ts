import { useRead } from '@fendles/app/base/library/useRead'
import { type OwnPlace, ownPlaceOf, ownPlaceRead } from '@fendles/client/reads/ownPlace'
import type { NoteId } from '@fendles/core/ids/recordId'
import type { NoteThing } from '../things/noteThings'

/** Null if the note names places, because they are more precise. */
export function useOwnPlace(noteId: NoteId, things: readonly NoteThing[]): OwnPlace | null {
  const { data: place } = useRead(ownPlaceRead(noteId), ownPlaceOf)
  return things.some(({ cardKind }) => cardKind === 'place') ? null : place
}
