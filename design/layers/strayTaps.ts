import type { GestureResponderEvent } from 'react-native'
import { isStrayTap } from './strayTap'

/**
 * Add these properties to the view around the whole app. They block the second tap of a double tap if the first one
 * opened or closed a layer, because the second tap would press something else.
 */
export const withoutStrayTaps = {
  onStartShouldSetResponderCapture: ({ nativeEvent }: GestureResponderEvent) =>
    isStrayTap({ at: nativeEvent.timestamp, x: nativeEvent.pageX, y: nativeEvent.pageY }),
}
