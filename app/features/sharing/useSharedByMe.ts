import { noteTitlesRead, titlesById } from '@fendles/client/reads/notes/noteTitles'
import { fendlesWithNotesLeftRead } from '@fendles/client/reads/sharing/endedShares'
import { UNTITLED } from '@fendles/core/note-titles/displayTitle'
import { notesLeftWording } from '@fendles/core/sharing/endedSharing'
import { sharedByMeWording } from '@fendles/core/sharing/shareRows'
import { fendleNameWording } from '@fendles/core/sharing/sharingWording'
import type { Share, ShareTarget } from '@fendles/core/wire/sharing'
import { useQuery } from '@tanstack/react-query'
import { openFendle } from '../../base/frame/navigation/openFendle'
import { useClient } from '../../base/library/useClient'
import { useRead } from '../../base/library/useRead'
import { openShareWindow } from '../../parts/sharing/openSharing'
import { sharedByMeQuery } from '../../parts/sharing/sharingQueries'

type SharedByMe = {
  id: string
  kind: 'note' | 'fendle'
  name: string
  /** "Ana and Elias", or "Your 3 notes are still on it" if the person has lost access to the fendle. */
  fact: string
  open(): void
}

/** Includes other people's fendles where the person has lost access but left notes behind. */
export function useSharedByMe() {
  const { data, isFetched, isError, refetch } = useQuery(sharedByMeQuery(useClient()))
  const { notes = [], fendles = [] } = data ?? {}
  const { data: titles } = useRead(noteTitlesRead(notes.map(({ id }) => id)), titlesById)
  const { data: ended } = useRead(fendlesWithNotesLeftRead())
  const shared: SharedByMe[] = [
    ...fendles.map(({ id, name, shares }) =>
      sharedRow({ kind: 'fendle', id }, fendleNameWording(name), shares),
    ),
    ...notes.map(({ id, title, shares }) =>
      sharedRow({ kind: 'note', id }, titles.get(id) ?? (title?.trim() || UNTITLED), shares),
    ),
    ...ended.map(({ id, fendle, notes }) => ({
      id,
      kind: 'fendle' as const,
      name: fendleNameWording(fendle, 'A fendle'),
      fact: notesLeftWording(notes),
      open: () => openFendle(id),
    })),
  ]
  return { shared, isFetched, isError, refetch }
}

function sharedRow(target: ShareTarget, name: string, shares: readonly Share[]): SharedByMe {
  const open = () => openShareWindow({ target, name })
  return { ...target, name, fact: sharedByMeWording(shares), open }
}
