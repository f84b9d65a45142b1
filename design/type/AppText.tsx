import { StyleSheet, Text, type TextProps } from 'react-native'
import { useLiveRegion } from '../messages/useLiveRegion'
import { useTheme } from '../theme/useTheme'
import { fallbackWeight } from './fallbackWeight'
import { MAX_FONT_SIZE_MULTIPLIER, type TextStyleName, textStyle } from './typeScale'
import { useEnlargedText } from './useEnlargedText'

type Props = TextProps & {
  /** Also sets the colour to `ink`, unless `color` is given. */
  type?: TextStyleName
  color?: string
  /** Uses digits of equal width, for counts, dates and times. */
  tabular?: boolean
}

/**
 * Use this instead of React Native's `Text`. Without a `type`, nested text inherits the style of the text around it.
 */
export function AppText({ type, color, tabular = false, style, ...text }: Props) {
  const { ink } = useTheme().color
  const ownStyle = [
    styles.text,
    type && [textStyle(type), { color: ink }],
    color !== undefined && { color },
    tabular && styles.tabular,
    style,
  ]
  const scaling = { maxFontSizeMultiplier: type && MAX_FONT_SIZE_MULTIPLIER, ...text }
  const isLive = text['aria-live'] || text.role === 'alert' || text.role === 'status'
  const Words = isLive ? LiveText : Text
  const adapted = [useEnlargedText(ownStyle, scaling), fallbackWeight(ownStyle)]
  return <Words {...scaling} style={[ownStyle, adapted]} />
}

/** Screen readers announce this text when it appears or changes. */
function LiveText(text: TextProps) {
  const { children } = text
  return <Text {...text} {...useLiveRegion(typeof children === 'string' ? children : null)} />
}

const styles = StyleSheet.create({
  // Allows text to shrink in browsers. Otherwise a very long word would push its neighbours out of view.
  text: { minWidth: 0 },
  tabular: { fontVariant: ['tabular-nums'] },
})
