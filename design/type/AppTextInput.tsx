import { TextInput, type TextInputProps } from 'react-native'
import { useEnlargedText } from './useEnlargedText'

export function AppTextInput(props: TextInputProps) {
  return <TextInput {...props} style={[props.style, useEnlargedText(props.style, props)]} />
}
