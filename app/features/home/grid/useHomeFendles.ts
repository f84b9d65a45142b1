import { type ReadResult, useRead } from '@fendles/app/base/library/useRead'
import { useNewNoteCounts } from '@fendles/app/parts/fendles/fendleSeen'
import {
  type HomeFendleStats,
  homeFendleStatsRead,
} from '@fendles/client/reads/fendles/fendleCounts'
import { DAY_MS } from '@fendles/core/dates/zones'
import { isInboxFendle } from '@fendles/core/fendles/inboxFendle'

export type HomeFendle = Omit<HomeFendleStats, 'noteCount'> & {
  itemCount: number
  /** The number of notes that are marked as new. */
  newNotes: number
}

/** After this time without activity, a fendle's notes are no longer marked as new. */
const MAX_NEWS_AGE_DAYS = 30

/** `data` is null until the notes are counted, because fendles with more notes get larger tiles. */
export function useHomeFendles(now: Date): ReadResult<HomeFendle[] | null> {
  const newNotes = useNewNoteCounts()
  const { data: fendles, ...result } = useRead(homeFendleStatsRead())
  const isCounted = fendles.length === 0 || fendles.some(({ noteCount }) => noteCount !== null)
  const newsSince = new Date(now.getTime() - MAX_NEWS_AGE_DAYS * DAY_MS).toISOString()
  const data = fendles.map(({ noteCount, ...fendle }) => ({
    ...fendle,
    itemCount: noteCount ?? 0,
    newNotes: (fendle.lastActivityAt ?? '') > newsSince ? (newNotes.get(fendle.id) ?? 0) : 0,
  }))
  return { ...result, data: isCounted ? data.filter((fendle) => !isEmptyInbox(fendle)) : null }
}

/** Every library has an Inbox. It is only shown if there is something in it. */
function isEmptyInbox({ name, itemCount }: HomeFendle): boolean {
  return itemCount === 0 && isInboxFendle({ name, parentId: null })
}
