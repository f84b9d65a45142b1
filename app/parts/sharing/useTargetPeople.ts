import { peopleOfNoteRead, viewersOfFendlesRead } from '@fendles/client/reads/sharing/people'
import { dedupePeople, type PersonRow, personRows, type Viewer } from '@fendles/core/sharing/people'
import type { ShareTarget } from '@fendles/core/wire/sharing'
import { useClient } from '../../base/library/useClient'
import { type ReadResult, useRead } from '../../base/library/useRead'

/** People with access in several ways appear several times. */
export function useViewers({ kind, id }: ShareTarget): ReadResult<Viewer[]> {
  return useRead<Viewer>(kind === 'note' ? peopleOfNoteRead(id) : viewersOfFendlesRead([id]))
}

/** Each person once, the owner first. */
export function useTargetPeople(target: ShareTarget): ReadResult<PersonRow[]> {
  const { userId } = useClient()
  const read = useViewers(target)
  return { ...read, data: personRows(dedupePeople(read.data), userId) }
}
