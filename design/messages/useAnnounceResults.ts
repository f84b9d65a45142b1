import { count as countWording } from '@fendles/core/wording/count'
import { useEffect, useEffectEvent } from 'react'
import { announce } from './announce'

/** Screen readers repeat each typed letter. The number of results can wait until that is over. */
const TYPING_PAUSE_MS = 1000

type Results = {
  count: number
  isAnswered: boolean
  /** Changes with the search text and the filters. */
  searchKey: string
}

/** Says how many results a search has. If there are none, the text in their place is announced. */
export function useAnnounceResults({ count, isAnswered, searchKey }: Results): void {
  const hasResults = isAnswered && count > 0
  const tell = useEffectEvent(() => announce(countWording(count, 'result')))
  // biome-ignore lint/correctness/useExhaustiveDependencies: each search is announced, even with the same number of results
  useEffect(() => {
    if (!hasResults) return
    const timer = setTimeout(tell, TYPING_PAUSE_MS)
    return () => clearTimeout(timer)
  }, [hasResults, searchKey])
}
