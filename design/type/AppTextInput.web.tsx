import { TextInput, type TextInputProps } from 'react-native'
import { useEnlargedText } from './useEnlargedText'

/** A text field that grows with the browser's text size, as it does on a phone by itself. */
export function AppTextInput({
  maxFontSizeMultiplier,
  allowFontScaling,
  ...props
}: TextInputProps) {
  const larger = useEnlargedText(props.style, { maxFontSizeMultiplier, allowFontScaling })
  return <TextInput {...props} style={larger ? [props.style, larger] : props.style} />
}
