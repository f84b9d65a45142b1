import { useLatest } from '@fendles/app/base/library/useLatest'
import { useRead } from '@fendles/app/base/library/useRead'
import { useFendlesOn } from '@fendles/app/parts/sharing/useSharing'
import type { FendleScope } from '@fendles/client/reads/fendlePage'
import { sharedNoteCountRead, sharedNotesRead } from '@fendles/client/reads/sharing/sharedNotes'
import { useState } from 'react'

export type MembersNotes = ReturnType<typeof useMembersNotes>

const FIRST_SHOWN = 3
const MOST_SHOWN = 500

/** The notes that other people put on an own fendle, the latest edited first. */
export function useMembersNotes(scope: FendleScope) {
  const isOn = useFendlesOn()
  const [showsAll, setShowsAll] = useState(false)
  const list = { kind: 'fendle', scope } as const
  const { data: counted } = useRead(isOn ? sharedNoteCountRead(list) : null)
  const limit = showsAll ? MOST_SHOWN : FIRST_SHOWN
  const notes = useRead(isOn ? sharedNotesRead(list, limit) : null)
  return {
    notes: useLatest(notes),
    total: counted[0]?.count ?? 0,
    showAll: () => setShowsAll(true),
  }
}
