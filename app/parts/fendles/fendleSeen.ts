import { fendleDeltasRead } from '@fendles/client/reads/fendles/fendleCounts'
import { libraryFactsWithPrefixRead } from '@fendles/client/reads/libraryFactReads'
import { type FendleId, idFrom } from '@fendles/core/ids/recordId'
import { useEffect } from 'react'
import { appLog } from '../../base/frame/appLog'
import { writeFact } from '../../base/library/libraryFacts'
import { useClient } from '../../base/library/useClient'
import { useRead } from '../../base/library/useRead'
import { useFendle } from './fendleReads'

const SEEN_PREFIX = 'pref_home_fendle_seen:'

/**
 * How many notes on each top-level fendle were created since the person last had it open on this phone. Fendles that
 * were never opened are missing.
 */
export function useNewNoteCounts(): ReadonlyMap<string, number> {
  const { data: seen } = useRead(libraryFactsWithPrefixRead(SEEN_PREFIX), (facts) =>
    facts.map(({ name, value }) => ({
      fendleId: idFrom<FendleId>(name.slice(SEEN_PREFIX.length)),
      seenAt: value,
    })),
  )
  const { data: counts } = useRead(seen.length > 0 ? fendleDeltasRead(seen) : null)
  return new Map(counts.map(({ id, delta }) => [id, delta]))
}

/** Marks the notes of a top-level fendle as seen when its page opens, and again when it closes. */
export function useMarkFendleSeen(fendleId: FendleId): void {
  const client = useClient()
  const { data: fendle } = useFendle(fendleId)
  const isAtTop = fendle?.parentId === null
  useEffect(() => {
    if (!isAtTop) return
    const markSeen = () => {
      writeFact(SEEN_PREFIX + fendleId, new Date().toISOString(), client).catch((error) =>
        appLog.warn('fendles.mark_seen', { cause: String(error) }),
      )
    }
    markSeen()
    return markSeen
  }, [client, fendleId, isAtTop])
}
