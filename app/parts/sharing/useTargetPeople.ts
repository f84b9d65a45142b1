import { peopleOfNoteRead, viewersOfFendlesRead } from '@fendles/client/reads/sharing/people'
import { type PersonRow, peopleOnce, personRows } from '@fendles/core/sharing/people'
import type { ShareTarget, SharingPerson } from '@fendles/core/wire/sharing'
import { useClient } from '../../base/library/useClient'
import { type ReadResult, useRead } from '../../base/library/useRead'

/** Who sees a note or a fendle, as far as this device knows: the owner first. */
export function useTargetPeople(target: ShareTarget): ReadResult<PersonRow[]> {
  const { userId } = useClient()
  const read = useRead<SharingPerson>(
    target.kind === 'note' ? peopleOfNoteRead(target.id) : viewersOfFendlesRead([target.id]),
  )
  return { ...read, data: personRows(peopleOnce(read.data), userId) }
}
