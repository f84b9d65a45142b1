import { useState } from 'react'
import { bodyItems, type FendleLens } from './fendleBody'
import { useFendleContent } from './useFendleContent'

export type FendlePageState = ReturnType<typeof useFendlePage>

/** What a fendle's page is narrowed to, and what it then shows. */
export function useFendlePage(fendleId: string) {
  const [lens, setLens] = useState<FendleLens>('all')
  const [onlyHere, setOnlyHere] = useState(false)
  const read = useFendleContent({ fendleId, lens, onlyHere })
  const items = read.isOpening ? [] : bodyItems(read.content, lens)
  const notes = items.flatMap((item) => (item.kind === 'note' ? item.note : []))
  return { lens, setLens, onlyHere, setOnlyHere, read, items, notes }
}
