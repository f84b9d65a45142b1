import type { ViewStyle } from 'react-native'

/** A browser scrolls what is only hidden, even the whole app, to bring the caret into sight. */
export const clipped = { overflow: 'clip' } as object as ViewStyle
