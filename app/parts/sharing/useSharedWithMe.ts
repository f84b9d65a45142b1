import {
  type SharedFendle,
  sharedFendlesOf,
  sharedFendlesRead,
} from '@fendles/client/reads/sharing/sharedFendles'
import { type SharedNoteRow, sharedNotesRead } from '@fendles/client/reads/sharing/sharedNotes'
import { useStatus } from '../../base/library/useClient'
import { useRead } from '../../base/library/useRead'

export type SharedWithMe = {
  /** Without those that lie in them. */
  fendles: SharedFendle[]
  /** Those that are on no fendle here. */
  notes: SharedNoteRow[]
  isFetched: boolean
  isError: boolean
  refetch(): void
}

/** More than anybody scrolls through. They are shared one by one. */
const NOTES_MAX = 500

/** All that others share with the person, as far as it is on this device. */
export function useSharedWithMe(): SharedWithMe {
  const { firstLoadComplete: isSettled } = useStatus()
  const fendles = useRead(sharedFendlesRead())
  const notes = useRead(sharedNotesRead({ kind: 'loose' }, NOTES_MAX))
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
