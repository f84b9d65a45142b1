import {
  type SharedFendle,
  sharedFendlesOf,
  sharedFendlesRead,
} from '@fendles/client/reads/sharing/sharedFendles'
import { type SharedNoteRow, sharedNotesRead } from '@fendles/client/reads/sharing/sharedNotes'
import { combineReads } from '../../base/library/combineReads'
import { useStatus } from '../../base/library/useClient'
import { type ReadResult, useRead } from '../../base/library/useRead'

export type SharedWithMe = Omit<ReadResult<unknown>, 'data'> & {
  /** Fendles that aren't inside another shared fendle. */
  fendles: SharedFendle[]
  /** Notes that aren't on any fendle the person can see. */
  notes: SharedNoteRow[]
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
    ...combineReads(fendles, notes),
  }
}
