import type { TextProps, TextStyle } from 'react-native'

/** Phones choose the weight themselves. Browsers use the .web version of this file. */
export function fallbackWeight(_style: TextProps['style']): TextStyle | null {
  return null
}
