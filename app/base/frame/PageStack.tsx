import { KeptFocus } from '@fendles/design/layers/KeptFocus'
import { ScreenInFrontContext } from '@fendles/design/layers/screenInFront'
import { layersChanged } from '@fendles/design/layers/strayTap'
import { screenPush } from '@fendles/design/motion/screenPush'
import { useReducedMotion } from '@fendles/design/motion/useReducedMotion'
import { Stack, useIsFocused } from 'expo-router'
import { type ReactElement, useEffect } from 'react'
import { transitionEndListeners } from './navigation/slides'
import { ScreenErrorBoundary } from './ScreenErrorBoundary'

/** The pages of a layout, each of which slides in over the one before and fails alone. */
export function PageStack() {
  const reduced = useReducedMotion()
  return (
    <Stack
      screenOptions={{ headerShown: false, ...screenPush(reduced) }}
      screenListeners={transitionEndListeners}
      screenLayout={pageErrorLayout}
    />
  )
}

type Page = {
  route: { name: string }
  navigation: { canGoBack(): boolean; goBack(): void }
  children: ReactElement
}

/** An error in one page leaves the others as they are. */
function pageErrorLayout({ route, navigation, children }: Page) {
  return (
    <ScreenErrorBoundary kind="page" route={route.name} navigation={navigation}>
      <Arrival>{children}</Arrival>
    </ScreenErrorBoundary>
  )
}

/** The second of two quick taps on a row doesn't open its page once more. */
function Arrival({ children }: { children: ReactElement }) {
  useEffect(layersChanged, [])
  const isInFront = useIsFocused()
  return (
    <ScreenInFrontContext value={isInFront}>
      <KeptFocus isInFront={isInFront}>{children}</KeptFocus>
    </ScreenInFrontContext>
  )
}
