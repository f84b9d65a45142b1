import { useNow } from '@fendles/app/base/dates/useNow'
import { useStatus } from '@fendles/app/base/library/useClient'
import { useRead } from '@fendles/app/base/library/useRead'
import { useAiConsent } from '@fendles/app/base/person/aiConsent'
import { notesOnTheirWayRead } from '@fendles/client/reads/notesOnTheirWay'
import { filingEnd } from './filingState'
import { type NoteWay, noteWays } from './noteWay'

/** The progress of all new notes, by note id. All screens share one query. */
export function useNoteWays(): ReadonlyMap<string, NoteWay> {
  const { data: notes } = useRead(notesOnTheirWayRead())
  const { network, trouble } = useStatus()
  const ends = notes
    .filter(({ at }) => at === 'server')
    .map(({ createdAt }) => filingEnd(createdAt) + 1)
  return noteWays(notes, {
    now: useNow(ends),
    isOnline: network === 'online' && trouble === null,
    isAiOff: useAiConsent() === 'off',
  })
}
