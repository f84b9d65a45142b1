import { peopleById, peopleOfAllNotesRead } from '@fendles/client/reads/sharing/people'
import { noteSharingLine, type SharingLine } from '@fendles/core/sharing/sharingLine'
import { cacheByRows } from '../../base/library/cacheByRows'
import { useClient } from '../../base/library/useClient'
import { useRead } from '../../base/library/useRead'
import { useSharingOn } from '../sharing/useSharing'

const peopleOf = cacheByRows(peopleById<string>)

/** With whom a note itself is shared. Null if it isn't. */
export function useNoteSharing(id: string): SharingLine | null {
  const { userId } = useClient()
  const { data: people } = useRead(useSharingOn() ? peopleOfAllNotesRead() : null, peopleOf)
  return noteSharingLine(people.get(id) ?? [], userId)
}
