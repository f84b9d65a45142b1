import { peopleById, peopleOfAllNotesRead } from '@fendles/client/reads/sharing/people'
import { noteSharingLine, type SharingLine } from '@fendles/core/sharing/sharingLine'
import { cacheByRows } from '../../base/library/cacheByRows'
import { useClient } from '../../base/library/useClient'
import { useRead } from '../../base/library/useRead'
import { useSharingOn } from '../sharing/useSharing'

const peopleOf = cacheByRows(peopleById<string>)

/** The people a note is shared with directly, not through a fendle. Null if there are none. */
export function useNoteSharing(id: string): SharingLine | null {
  const { userId } = useClient()
  const { data: people } = useRead(useSharingOn() ? peopleOfAllNotesRead() : null, peopleOf)
  return noteSharingLine(people.get(id) ?? [], userId)
}
