import type { usePager } from '@fendles/app/base/frame/Pager'
import { useEffectEvent, useLayoutEffect, useRef } from 'react'
import type { NoteCardKind } from '../noteCardKinds'

type Options = {
  kinds: NoteCardKind[]
  pager: ReturnType<typeof usePager>
  /** The cards aren't visible yet, so the first card may still change. */
  isHidden: boolean
}

/** Keeps the same card in view when cards before it are added or removed. */
export function useSteadyCard({ kinds, pager, isHidden }: Options): void {
  const before = useRef(kinds)
  const follow = useEffectEvent(() => {
    const shown = before.current[pager.page]
    before.current = kinds
    const page = shown && !isHidden ? kinds.indexOf(shown) : -1
    if (page !== -1 && page !== pager.page) pager.jumpTo(page)
  })
  const cards = kinds.join()
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs whenever the cards change
  useLayoutEffect(() => follow(), [cards])
}
