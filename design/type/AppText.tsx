import { StyleSheet, Text, type TextProps } from 'react-native'
import { useTheme } from '../theme/useTheme'
import { MAX_FONT_SIZE_MULTIPLIER, type TextStyleName, textStyle } from './typeScale'
import { useEnlargedText } from './useEnlargedText'

type Props = TextProps & {
  /** A style of the type scale, in ink where no colour is given. */
  type?: TextStyleName
  color?: string
  /** Figures of equal width, for counts, dates and times. */
  tabular?: boolean
}

/** All text of the app. Without a `type`, text inside other text looks like that. */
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
  return <Text {...scaling} style={[ownStyle, useEnlargedText(ownStyle, scaling)]} />
}

const styles = StyleSheet.create({
  // In browsers a very long word would else push what stands beside it out of sight.
  text: { minWidth: 0 },
  tabular: { fontVariant: ['tabular-nums'] },
})
