import type { SearchScreenState } from '@fendles/core/search/searchOutcome'
import { useReadWait } from '@fendles/design/skeleton/useReadWait'
import { useState } from 'react'

type Outcome = { state: SearchScreenState; text: string }

/** Keeps the previous outcome during the next search, unless that search is slow. */
export function useSettledOutcome({ state, text }: Outcome): Outcome {
  const isSearching = state === 'searching' || state === 'searching-deeper'
  const showsLoading = useReadWait(isSearching)
  const [last, setLast] = useState<Outcome>({ state: 'idle', text: '' })
  if (!isSearching && (last.state !== state || last.text !== text)) setLast({ state, text })
  if (state === 'idle') return { state, text }
  if (showsLoading) return { state: isSearching ? state : 'searching-deeper', text }
  return isSearching ? last : { state, text }
}
