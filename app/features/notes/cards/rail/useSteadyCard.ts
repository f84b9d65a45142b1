import type { usePager } from '@fendles/app/base/frame/Pager'
import { useEffectEvent, useLayoutEffect, useRef } from 'react'
import type { NoteCardKind } from '../noteCardKinds'

type Options = {
  kinds: NoteCardKind[]
  pager: ReturnType<typeof usePager>
  isClosed: boolean
}

/**
 * Keeps the same card in view when cards before it are added or removed. But a closed rail that shows the first card
 * stays at the first one, because the cards of a note arrive one after another when it opens.
 */
export function useSteadyCard({ kinds, pager, isClosed }: Options): void {
  const before = useRef(kinds)
  const follow = useEffectEvent(() => {
    if (kinds === before.current) return
    const staysFirst = isClosed && pager.page === 0
    const kind = staysFirst ? kinds[0] : before.current[pager.page]
    before.current = kinds
    const page = kind ? kinds.indexOf(kind) : -1
    // Even if the index is the same: browsers scroll along with the card that was in view.
    if (page !== -1) pager.jumpTo(page)
  })
  const cards = kinds.join()
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs whenever the cards change
  useLayoutEffect(() => follow(), [cards])
}
