import type { ViewStyle } from 'react-native'

/** With `overflow: hidden`, a browser could still scroll the view, even the whole app, to show the caret. */
export const clipped = { overflow: 'clip' } as object as ViewStyle
