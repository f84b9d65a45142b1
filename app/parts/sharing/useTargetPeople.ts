import { peopleOfNoteRead, viewersOfFendlesRead } from '@fendles/client/reads/sharing/people'
import { type PersonRow, peopleOnce, personRows, type Viewer } from '@fendles/core/sharing/people'
import type { ShareTarget } from '@fendles/core/wire/sharing'
import { useClient } from '../../base/library/useClient'
import { type ReadResult, useRead } from '../../base/library/useRead'

/** Who sees a note or a fendle, as far as this device knows: a row for each way in which they do. */
export function useViewers({ kind, id }: ShareTarget): ReadResult<Viewer[]> {
  return useRead<Viewer>(kind === 'note' ? peopleOfNoteRead(id) : viewersOfFendlesRead([id]))
}

/** Everybody once, the owner first. */
export function useTargetPeople(target: ShareTarget): ReadResult<PersonRow[]> {
  const { userId } = useClient()
  const read = useViewers(target)
  return { ...read, data: personRows(peopleOnce(read.data), userId) }
}
