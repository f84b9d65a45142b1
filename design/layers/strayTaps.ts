import type { GestureResponderEvent } from 'react-native'
import { isStrayTap } from './strayTap'

/** Add these properties to the view around the whole app. They block the taps that `isStrayTap` describes. */
export const withoutStrayTaps = {
  onStartShouldSetResponderCapture: ({ nativeEvent }: GestureResponderEvent) =>
    isStrayTap({ at: nativeEvent.timestamp, x: nativeEvent.pageX, y: nativeEvent.pageY }),
}
