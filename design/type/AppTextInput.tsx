import type { Ref } from 'react'
import { TextInput, type TextInputInstance, type TextInputProps } from 'react-native'
import { useEnlargedText } from './useEnlargedText'

type Props = TextInputProps & { ref?: Ref<TextInputInstance> }

export function AppTextInput(props: Props) {
  // In browsers, React Native only knows the older `blurOnSubmit`.
  const blurOnSubmit = props.submitBehavior === 'submit' ? false : undefined
  const style = [props.style, useEnlargedText(props.style, props)]
  return <TextInput blurOnSubmit={blurOnSubmit} {...props} style={style} />
}
