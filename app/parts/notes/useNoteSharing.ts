import { peopleById, peopleOfAllNotesRead } from '@fendles/client/reads/sharing/people'
import { noteSharingLine, type SharingLine } from '@fendles/core/sharing/sharingLine'
import { cacheByRows } from '../../base/library/cacheByRows'
import { useClient } from '../../base/library/useClient'
import { useRead } from '../../base/library/useRead'
import { useSharingOn } from '../sharing/useSharing'

const peopleOf = cacheByRows(peopleById<string>)

/** Usually null for a note that is only shared through a fendle, because the people are listed with the fendle. */
export function useNoteSharing(id: string): SharingLine | null {
  const { userId } = useClient()
  const { data: people } = useRead(useSharingOn() ? peopleOfAllNotesRead() : null, peopleOf)
  return noteSharingLine(people.get(id) ?? [], userId)
}
