import { useLatest } from '@fendles/app/base/library/useLatest'
import { useRead } from '@fendles/app/base/library/useRead'
import { useCanShareFendles } from '@fendles/app/parts/sharing/useSharing'
import type { FendleScope } from '@fendles/client/reads/fendles/fendlePage'
import { sharedNoteCountRead, sharedNotesRead } from '@fendles/client/reads/sharing/sharedNotes'
import { useState } from 'react'

export type MembersNotes = ReturnType<typeof useMembersNotes>

const INITIAL_NOTES = 3
/** How many more notes each tap shows. Thousands of rows at once would be slow. */
const NOTES_PER_TAP = 500

export function useMembersNotes(scope: FendleScope) {
  const isOn = useCanShareFendles()
  const [limit, setLimit] = useState(INITIAL_NOTES)
  const list = { kind: 'fendle', scope } as const
  const { data: counted } = useRead(isOn ? sharedNoteCountRead(list) : null)
  const notes = useRead(isOn ? sharedNotesRead(list, limit) : null)
  const total = counted[0]?.count ?? 0
  const next = limit === INITIAL_NOTES ? NOTES_PER_TAP : limit + NOTES_PER_TAP
  return {
    notes: useLatest(notes),
    total,
    /** Whether `showMore` will show all remaining notes. */
    isRestNext: next >= total,
    showMore: () => setLimit(next),
  }
}
