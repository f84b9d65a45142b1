import { ScreenInFrontContext } from '@fendles/design/layers/screenInFront'
import { BreathingContext } from '@fendles/design/skeleton/useSkeletonBreath'
import { useIsFocused } from 'expo-router'
import { type ReactNode, useEffect, useState } from 'react'
import { afterSlide, slideInFlight } from '../navigation/slides'
import { TabSubscribedContext } from './tabQueries'

/**
 * Lets the reads of a tab follow the library while it shows, and not before it has slid in. Behind
 * others, what it still lacks doesn't come, and its placeholders rest.
 */
export function TabQuerySubscription({ children }: { children: ReactNode }) {
  const isFocused = useIsFocused()
  const isSliding = useSlideAfterFocus(isFocused)
  return (
    <TabSubscribedContext value={isFocused && !isSliding}>
      <ScreenInFrontContext value={isFocused}>
        <BreathingContext value={isFocused}>{children}</BreathingContext>
      </ScreenInFrontContext>
    </TabSubscribedContext>
  )
}

/** Whether the slide that brought the focus still runs. */
function useSlideAfterFocus(isFocused: boolean): boolean {
  const [known, setKnown] = useState(isFocused)
  const [isSliding, setIsSliding] = useState(false)
  if (known !== isFocused) {
    setKnown(isFocused)
    setIsSliding(isFocused && slideInFlight())
  }
  useEffect(() => {
    if (isSliding) return afterSlide(() => setIsSliding(false))
  }, [isSliding])
  return isSliding
}
