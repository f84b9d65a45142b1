import { ScreenInFrontContext, useScreenInFront } from '@fendles/design/layers/screenInFront'
import { BreathingContext } from '@fendles/design/skeleton/useSkeletonBreath'
import { useIsFocused } from 'expo-router'
import { type ReactNode, useEffect, useState } from 'react'
import { afterSlide, isTransitionRunning } from '../navigation/slides'
import { TabSubscribedContext } from './tabQueries'

/**
 * Subscribes a tab to changes of the library only while it is visible and its transition has ended. The placeholders of
 * hidden tabs aren't animated.
 */
export function TabQuerySubscription({ children }: { children: ReactNode }) {
  const isFocused = useIsFocused()
  const isInFront = useScreenInFront() && isFocused
  const isSliding = useSlideAfterFocus(isFocused)
  return (
    <TabSubscribedContext value={isFocused && !isSliding}>
      <ScreenInFrontContext value={isInFront}>
        <BreathingContext value={isFocused}>{children}</BreathingContext>
      </ScreenInFrontContext>
    </TabSubscribedContext>
  )
}

function useSlideAfterFocus(isFocused: boolean): boolean {
  const [wasFocused, setWasFocused] = useState(isFocused)
  const [isSliding, setIsSliding] = useState(false)
  if (wasFocused !== isFocused) {
    setWasFocused(isFocused)
    setIsSliding(isFocused && isTransitionRunning())
  }
  useEffect(() => {
    if (isSliding) return afterSlide(() => setIsSliding(false))
  }, [isSliding])
  return isSliding
}
