import { AppText } from '@fendles/design'
import { families } from '@fendles/design/type/typography'
import { type StyleProp, StyleSheet, type TextStyle } from 'react-native'
import { TEXT_MAX_SCALE } from './weekLayout'

type Props = { color: string; style?: StyleProp<TextStyle>; children: string }

export function PillText({ color, style, children }: Props) {
  return (
    <AppText
      color={color}
      numberOfLines={1}
      ellipsizeMode="clip"
      maxFontSizeMultiplier={TEXT_MAX_SCALE}
      style={[styles.text, NO_ELLIPSIS, style]}
    >
      {children}
    </AppText>
  )
}

/** Browsers ignore `ellipsizeMode`. An ellipsis would take the space of two letters. */
const NO_ELLIPSIS = { textOverflow: 'clip' } as object

const styles = StyleSheet.create({
  text: { fontFamily: families.sansMedium, fontSize: 10.5, lineHeight: 13, letterSpacing: -0.1 },
})
