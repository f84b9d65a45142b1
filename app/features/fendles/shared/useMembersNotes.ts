import { useLatest } from '@fendles/app/base/library/useLatest'
import { useRead } from '@fendles/app/base/library/useRead'
import { useFendlesOn } from '@fendles/app/parts/sharing/useSharing'
import type { FendleScope } from '@fendles/client/reads/fendlePage'
import { sharedNoteCountRead, sharedNotesRead } from '@fendles/client/reads/sharing/sharedNotes'
import { useState } from 'react'

export type MembersNotes = ReturnType<typeof useMembersNotes>

const FIRST_SHOWN = 3
/** As many more with each tap: thousands of rows at once take their time. */
const MORE = 500

/** The notes that other people put on an own fendle, the latest edited first. */
export function useMembersNotes(scope: FendleScope) {
  const isOn = useFendlesOn()
  const [limit, setLimit] = useState(FIRST_SHOWN)
  const list = { kind: 'fendle', scope } as const
  const { data: counted } = useRead(isOn ? sharedNoteCountRead(list) : null)
  const notes = useRead(isOn ? sharedNotesRead(list, limit) : null)
  const total = counted[0]?.count ?? 0
  const next = limit === FIRST_SHOWN ? MORE : limit + MORE
  return {
    notes: useLatest(notes),
    total,
    /** Whether `showMore` shows the last one too. */
    isRestNext: next >= total,
    showMore: () => setLimit(next),
  }
}
