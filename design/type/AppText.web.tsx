import { Text, type TextProps } from 'react-native'
import { useEnlargedText } from './useEnlargedText'

/** Text that grows with the browser's text size, as it does on a phone by itself. */
export function AppText({ maxFontSizeMultiplier, allowFontScaling, ...props }: TextProps) {
  const larger = useEnlargedText(props.style, { maxFontSizeMultiplier, allowFontScaling })
  return <Text {...props} style={larger ? [props.style, larger] : props.style} />
}
