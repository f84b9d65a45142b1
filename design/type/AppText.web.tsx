import { StyleSheet, Text, type TextProps } from 'react-native'
import { useFontScale } from './fontScale'

/** Text that grows with the browser's text size, as it does on a phone by itself. */
export function AppText({ maxFontSizeMultiplier, allowFontScaling = true, ...props }: TextProps) {
  const scale = useFontScale()
  const { fontSize, lineHeight } = StyleSheet.flatten(props.style) ?? {}
  if (scale === 1 || fontSize === undefined || !allowFontScaling) return <Text {...props} />
  const factor = Math.min(scale, maxFontSizeMultiplier || scale)
  const larger = {
    fontSize: fontSize * factor,
    ...(lineHeight !== undefined && { lineHeight: lineHeight * factor }),
  }
  return <Text {...props} style={[props.style, larger]} />
}
