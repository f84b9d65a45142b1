import { StyleSheet, type TextProps, type TextStyle } from 'react-native'
import { useFontScale } from './fontScale'
import type { Scaling } from './useEnlargedText'

/** Scales a text style by the browser's text size. Add the result after the original style. */
export function useEnlargedText(
  style: TextProps['style'],
  { maxFontSizeMultiplier, allowFontScaling = true }: Scaling,
): TextStyle | null {
  const scale = useFontScale()
  const { fontSize, lineHeight } = StyleSheet.flatten(style) ?? {}
  if (scale === 1 || fontSize === undefined || !allowFontScaling) return null
  const factor = Math.min(scale, maxFontSizeMultiplier || scale)
  return {
    fontSize: fontSize * factor,
    ...(lineHeight !== undefined && { lineHeight: lineHeight * factor }),
  }
}
