import type { Ref } from 'react'
import { TextInput, type TextInputInstance, type TextInputProps } from 'react-native'
import { fallbackWeight } from './fallbackWeight'
import { useEnlargedText } from './useEnlargedText'

type Props = TextInputProps & { ref?: Ref<TextInputInstance> }

export function AppTextInput(props: Props) {
  // In browsers, React Native only knows the older `blurOnSubmit`.
  const blurOnSubmit = props.submitBehavior === 'submit' ? false : undefined
  const style = [props.style, useEnlargedText(props.style, props), fallbackWeight(props.style)]
  return <TextInput blurOnSubmit={blurOnSubmit} {...props} style={style} />
}
