import { createContext, useContext } from 'react'
import type { LayoutChangeEvent } from 'react-native'
import type { SharedValue } from 'react-native-reanimated'

/** How far down a document its title ends, from where on the bar repeats it. */
export const TitleEndContext = createContext<SharedValue<number> | null>(null)

/** For the direct child of a `DocumentScreen` in which the title stands. */
export function useTitleEnd() {
  const end = useContext(TitleEndContext)
  return ({ nativeEvent: { layout } }: LayoutChangeEvent) => end?.set(layout.y + layout.height)
}
