import type { StyleProp, TextProps, TextStyle } from 'react-native'
import { AppText } from './AppText'
import { MAX_FONT_SIZE_MULTIPLIER, type TextStyleName, textStyle } from './typeScale'

type Props = Omit<TextProps, 'style'> & {
  style: TextStyleName
  color: string
  /** Figures of equal width, for counts, dates and times. */
  tabular?: boolean
  extra?: StyleProp<TextStyle>
}

/** Text in a style of the type scale. */
export function V2Text({ style, color, tabular = false, extra, ...text }: Props) {
  return (
    <AppText
      {...text}
      maxFontSizeMultiplier={MAX_FONT_SIZE_MULTIPLIER}
      style={[textStyle(style), { color }, tabular && tabularFigures, extra]}
    />
  )
}

const tabularFigures: TextStyle = { fontVariant: ['tabular-nums'] }
