import { type ReadResult, useRead } from '@fendles/app/base/library/useRead'
import { useNewNoteCounts } from '@fendles/app/parts/fendles/fendleSeen'
import { type HomeFendleStats, homeFendleStatsRead } from '@fendles/client/reads/fendleCounts'
import { DAY_MS } from '@fendles/core/dates/zones'
import { isInboxFendle } from '@fendles/core/fendles/inboxFendle'

export type HomeFendle = Omit<HomeFendleStats, 'noteCount'> & {
  /** How many notes. */
  held: number
  /** How many came since the person last looked. */
  newNotes: number
}

/** By then nobody takes them for new. */
const NEWS_DAYS = 30

/** The fendles at the top; null before their notes were counted, so that no tile changes its size. */
export function useHomeFendles(now: Date): ReadResult<HomeFendle[] | null> {
  const newNotes = useNewNoteCounts()
  const { data: fendles, ...result } = useRead(homeFendleStatsRead())
  const isCounted = fendles.length === 0 || fendles.some(({ noteCount }) => noteCount !== null)
  const newsSince = new Date(now.getTime() - NEWS_DAYS * DAY_MS).toISOString()
  const data = fendles.map(({ noteCount, ...fendle }) => ({
    ...fendle,
    held: noteCount ?? 0,
    newNotes: (fendle.lastActivityAt ?? '') > newsSince ? (newNotes.get(fendle.id) ?? 0) : 0,
  }))
  return { ...result, data: isCounted ? data.filter((fendle) => !isEmptyInbox(fendle)) : null }
}

/** Every library has an Inbox. It says something only once it holds something. */
function isEmptyInbox({ name, held }: HomeFendle): boolean {
  return held === 0 && isInboxFendle({ name, parentId: null })
}
