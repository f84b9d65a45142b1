import {
  type SharedFendle,
  sharedFendlesOf,
  sharedFendlesRead,
} from '@fendles/client/reads/sharing/sharedFendles'
import { type SharedNoteRow, sharedNotesRead } from '@fendles/client/reads/sharing/sharedNotes'
import { useStatus } from '../../base/library/useClient'
import { useRead } from '../../base/library/useRead'

export type SharedWithMe = {
  /** Fendles that aren't inside another shared fendle. */
  fendles: SharedFendle[]
  /** Notes that aren't on any fendle the person can see. */
  notes: SharedNoteRow[]
  isFetched: boolean
  isError: boolean
  refetch(): void
}

/** The limit for notes outside of fendles. Each of them was shared separately, so nobody should reach it. */
const MAX_NOTES = 500

export function useSharedWithMe(): SharedWithMe {
  const { firstLoadComplete: isSettled } = useStatus()
  const fendles = useRead(sharedFendlesRead())
  const notes = useRead(sharedNotesRead({ kind: 'loose' }, MAX_NOTES))
  return {
    fendles: sharedFendlesOf(fendles.data, { isSettled }).filter(({ parentId }) => !parentId),
    notes: notes.data,
    isFetched: fendles.isFetched && notes.isFetched,
    isError: fendles.isError || notes.isError,
    refetch() {
      fendles.refetch()
      notes.refetch()
    },
  }
}
