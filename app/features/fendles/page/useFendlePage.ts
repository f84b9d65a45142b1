import type { FendleId } from '@fendles/core/ids/recordId'
import { useState } from 'react'
import { type BodyItem, bodyItems, type FendleLens, lensChips, lensToList } from './bodyItems'
import { useArrangedFendle } from './useArrangedFendle'
import { useFendleContent } from './useFendleContent'

export type FendlePageState = ReturnType<typeof useFendlePage>

export function useFendlePage(fendleId: FendleId) {
  const [lens, setLens] = useState<FendleLens>('all')
  const [onlyHere, setOnlyHere] = useState(false)
  const [isFiltering, setFiltering] = useState(false)
  const scope = { fendleId, onlyHere }
  const read = useFendleContent(scope)
  const listedLens = lensToList(read.content, lens)
  const arranged = useArrangedFendle(read.content, { scope, lens: listedLens, isFiltering })
  const isReading = read.isOpening || arranged.isReading
  const items = useHeldWhile(
    isReading,
    read.isOpening ? [] : bodyItems(arranged.content, listedLens),
  )
  const growing = arranged.growing ?? read.growing[listedLens]
  return {
    scope,
    lens,
    setLens,
    onlyHere,
    setOnlyHere,
    setFiltering,
    chips: lensChips(arranged.counted, lens),
    list: arranged.list,
    items,
    read: {
      ...read,
      isReading,
      isError: read.isError || arranged.isError,
      refetch: () => {
        read.refetch()
        arranged.refetch()
      },
      hasMore: growing.some(({ hasMore }) => hasMore),
      readMore: () => {
        for (const { readMore } of growing) readMore()
      },
      readAll: () => {
        for (const { readAll } of growing) readAll()
      },
    },
  }
}

/** Keeps showing the previous rows while the next ones are being read. */
function useHeldWhile(isHeld: boolean, items: BodyItem[]): BodyItem[] {
  const keys = items.map(({ key }) => key).join()
  const [latest, setLatest] = useState({ keys, items })
  if (!isHeld && latest.keys !== keys) setLatest({ keys, items })
  return isHeld ? latest.items : items
}
