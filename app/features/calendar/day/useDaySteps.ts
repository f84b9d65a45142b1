import { useEffect, useEffectEvent, useRef } from 'react'

type Options = {
  /** The page whose neighbours are drawn. Only those can be shown next. */
  drawn: number
  count: number
  goTo(page: number): void
}

/** Turns pages with buttons and keys. Several quick presses are added up and shown page by page. */
export function useDaySteps({ drawn, count, goTo }: Options): (by: 1 | -1) => void {
  const aim = useRef<number | null>(null)
  const goOn = useEffectEvent(() => {
    if (aim.current === drawn) aim.current = null
    if (aim.current !== null) goTo(drawn + Math.sign(aim.current - drawn))
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs whenever the next neighbour has been drawn
  useEffect(() => goOn(), [drawn])
  return (by) => {
    const next = Math.max(0, Math.min((aim.current ?? drawn) + by, count - 1))
    aim.current = next
    goTo(drawn + Math.sign(next - drawn))
  }
}
