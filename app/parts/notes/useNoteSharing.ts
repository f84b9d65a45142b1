import { peopleById, peopleOfAllNotesRead } from '@fendles/client/reads/sharing/people'
import { noteSharingLine, type SharingLine } from '@fendles/core/sharing/sharingLine'
import { cacheByRows } from '../../base/library/cacheByRows'
import { useClient } from '../../base/library/useClient'
import { useRead } from '../../base/library/useRead'
import { useSharingOn } from '../sharing/useSharing'

const peopleOf = cacheByRows(peopleById<string>)

/**
 * Who the note is shared with, or who shares it. Leaves out people who only have access through a
 * fendle, if the viewer can see that fendle.
 */
export function useNoteSharing(id: string): SharingLine | null {
  const { userId } = useClient()
  const { data: people } = useRead(useSharingOn() ? peopleOfAllNotesRead() : null, peopleOf)
  return noteSharingLine(people.get(id) ?? [], userId)
}
