import type { Ref } from 'react'
import { TextInput, type TextInputInstance, type TextInputProps } from 'react-native'
import { useEnlargedText } from './useEnlargedText'

export function AppTextInput(props: TextInputProps & { ref?: Ref<TextInputInstance> }) {
  return <TextInput {...props} style={[props.style, useEnlargedText(props.style, props)]} />
}
