import type { Ref } from 'react'
import {
  StyleSheet,
  TextInput,
  type TextInputInstance,
  type TextInputProps,
  View,
} from 'react-native'
import { useTheme } from '../theme/useTheme'
import { AppText } from './AppText'
import { fallbackWeight } from './fallbackWeight'
import { MAX_FONT_SIZE_MULTIPLIER, type TextStyleName, textStyle } from './typeScale'
import { useEnlargedText } from './useEnlargedText'

type Props = TextInputProps & {
  ref?: Ref<TextInputInstance>
  /** Also sets the colours of the text and the placeholder, unless they are given. */
  type?: TextStyleName
}

/**
 * In browsers, React Native puts the caret back to the start of a new field after its first letter was typed, unless this is
 * `null`.
 */
const KEEPS_CARET = { secureTextEntry: null } as object

/** With `multiline`, the field is as high as its text. To limit that, set a `maxHeight` and `scrollEnabled`. */
export function AppTextInput({ type, style, ...props }: Props) {
  const { ink, tertiary } = useTheme().color
  const { multiline = false, value, placeholder, submitBehavior } = props
  const ownStyle = [type && [textStyle(type), { color: ink }], style]
  const scaling = { maxFontSizeMultiplier: type && MAX_FONT_SIZE_MULTIPLIER, ...props }
  const adapted = [useEnlargedText(ownStyle, scaling), fallbackWeight(ownStyle)]
  const input = (
    <TextInput
      // In browsers, React Native only knows the older `blurOnSubmit`.
      blurOnSubmit={submitBehavior === 'submit' ? false : undefined}
      placeholderTextColor={type && tertiary}
      scrollEnabled={!multiline}
      {...KEEPS_CARET}
      {...scaling}
      style={[multiline && styles.overCopy, ownStyle, adapted]}
    />
  )
  if (!multiline) return input
  return (
    <View style={styles.growing}>
      {/* This invisible text gives the field its height on every platform. */}
      <AppText aria-hidden type={type} style={[style, styles.copy]}>
        {value || placeholder}
        {'\u200b'}
      </AppText>
      {input}
    </View>
  )
}

const styles = StyleSheet.create({
  growing: { flexGrow: 1, flexShrink: 1 },
  copy: { opacity: 0, overflow: 'hidden' },
  overCopy: { ...StyleSheet.absoluteFill, padding: 0, textAlignVertical: 'top' },
})
