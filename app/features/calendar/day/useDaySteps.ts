import { useEffect, useEffectEvent, useRef } from 'react'

type Options = {
  /** The page that is drawn together with its neighbours. A step can't go further than those. */
  drawn: number
  count: number
  goTo(page: number): void
}

/** Returns a function that turns one page. After several quick calls, the pages turn one by one. */
export function useDaySteps({ drawn, count, goTo }: Options): (by: 1 | -1) => void {
  const targetPage = useRef<number | null>(null)
  const continueToTarget = useEffectEvent(() => {
    if (targetPage.current === drawn) targetPage.current = null
    if (targetPage.current !== null) goTo(drawn + Math.sign(targetPage.current - drawn))
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: continues whenever `drawn` changes
  useEffect(() => continueToTarget(), [drawn])
  return (by) => {
    const next = Math.max(0, Math.min((targetPage.current ?? drawn) + by, count - 1))
    targetPage.current = next
    goTo(drawn + Math.sign(next - drawn))
  }
}
