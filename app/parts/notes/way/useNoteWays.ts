import { notesOnTheirWayRead } from '@fendles/client/reads/notesOnTheirWay'
import { useNow } from '../../../base/dates/useNow'
import { useStatus } from '../../../base/library/useClient'
import { useRead } from '../../../base/library/useRead'
import { useAiConsent } from '../../../base/person/aiConsent'
import { filingEnd } from './filingState'
import { type NoteWay, noteWays } from './noteWay'

/** By note, for all that are on their way. Every screen shares the one read. */
export function useNoteWays(): ReadonlyMap<string, NoteWay> {
  const { data: notes } = useRead(notesOnTheirWayRead())
  const ends = notes
    .filter(({ at }) => at === 'server')
    .map(({ createdAt }) => filingEnd(createdAt) + 1)
  return noteWays(notes, {
    now: useNow(ends),
    isOnline: useStatus().network === 'online',
    isAiOff: useAiConsent() === 'off',
  })
}
