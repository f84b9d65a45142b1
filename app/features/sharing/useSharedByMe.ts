import { noteTitlesRead, titlesById } from '@fendles/client/reads/noteTitles'
import { UNTITLED } from '@fendles/core/links/displayTitle'
import { sharedByMeWording } from '@fendles/core/sharing/shareRows'
import { fendleNameWording } from '@fendles/core/sharing/sharingWording'
import { useQuery } from '@tanstack/react-query'
import { useClient } from '../../base/library/useClient'
import { useRead } from '../../base/library/useRead'
import type { SharedThing } from '../../parts/sharing/openSharing'
import { sharedByMeQuery } from '../../parts/sharing/sharingQueries'

type SharedByMe = SharedThing & {
  /** The people it is shared with. */
  fact: string
}

/** What the person shares, with the same titles as everywhere else. */
export function useSharedByMe() {
  const { data, isFetched, isError, refetch } = useQuery(sharedByMeQuery(useClient()))
  const { notes = [], fendles = [] } = data ?? {}
  const { data: titles } = useRead(noteTitlesRead(notes.map(({ id }) => id)), titlesById)
  const things: SharedByMe[] = [
    ...fendles.map(({ id, name, shares }) => ({
      target: { kind: 'fendle', id } as const,
      name: fendleNameWording(name),
      fact: sharedByMeWording(shares),
    })),
    ...notes.map(({ id, title, shares }) => ({
      target: { kind: 'note', id } as const,
      name: titles.get(id) ?? (title?.trim() || UNTITLED),
      fact: sharedByMeWording(shares),
    })),
  ]
  return { things, isFetched, isError, refetch }
}
