import { createContext, useContext } from 'react'
import type { LayoutChangeEvent } from 'react-native'
import type { SharedValue } from 'react-native-reanimated'

/** The vertical position at which a document's title ends. After scrolling past it, the bar shows the title. */
export const TitleEndContext = createContext<SharedValue<number> | null>(null)

/** Returns an `onLayout` handler for the element with the title. It must be a direct child of a `DocumentScreen`. */
export function useTitleEnd() {
  const end = useContext(TitleEndContext)
  return ({ nativeEvent: { layout } }: LayoutChangeEvent) => end?.set(layout.y + layout.height)
}
