import type { GestureResponderEvent } from 'react-native'
import { isStrayTap } from './strayTap'

/** Ignores stray taps. For the view around the whole app. */
export const withoutStrayTaps = {
  onStartShouldSetResponderCapture: ({ nativeEvent }: GestureResponderEvent) =>
    isStrayTap({ at: nativeEvent.timestamp, x: nativeEvent.pageX, y: nativeEvent.pageY }),
}
