import { StyleSheet, type TextProps, type TextStyle } from 'react-native'
import { fontWeightOf } from './typography'

/**
 * Our fonts have no Japanese or Arabic letters, for example. The browser takes those from another font, which only
 * becomes bold with a weight. Add the result after the original style.
 */
export function fallbackWeight(style: TextProps['style']): TextStyle | null {
  const { fontFamily = '' } = StyleSheet.flatten(style) ?? {}
  const fontWeight = fontWeightOf(fontFamily)
  return fontWeight === undefined ? null : { fontWeight }
}
