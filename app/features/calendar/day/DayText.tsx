import { AppText } from '@fendles/design'
import { MAX_FONT_SIZE_MULTIPLIER } from '@fendles/design/type/typeScale'
import { families } from '@fendles/design/type/typography'
import { StyleSheet } from 'react-native'

const { chivoMedium, sans, sansMedium, sansSemiBold } = families

/** Smaller than elsewhere, because a day has a lot to show. */
const kinds = StyleSheet.create({
  hour: { fontFamily: sans, fontSize: 10, lineHeight: 12, fontVariant: ['tabular-nums'] },
  fold: { fontFamily: sans, fontSize: 11, lineHeight: 14 },
  event: { fontFamily: sansSemiBold, fontSize: 13, lineHeight: 17 },
  aboutEvent: { fontFamily: sans, fontSize: 12, lineHeight: 16 },
  timedTask: { fontFamily: chivoMedium, fontSize: 13, lineHeight: 18, letterSpacing: -0.13 },
  task: { fontFamily: chivoMedium, fontSize: 14, lineHeight: 18, letterSpacing: -0.14 },
  aboutTask: { fontFamily: sans, fontSize: 12, lineHeight: 16 },
  more: { fontFamily: sansMedium, fontSize: 12, lineHeight: 16 },
})

type Props = {
  kind: keyof typeof kinds
  color: string
  lines?: number
  children: string
}

export function DayText({ kind, color, lines = 1, children }: Props) {
  return (
    <AppText
      color={color}
      numberOfLines={lines}
      maxFontSizeMultiplier={MAX_FONT_SIZE_MULTIPLIER}
      style={kinds[kind]}
    >
      {children}
    </AppText>
  )
}
