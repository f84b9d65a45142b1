import { mastheadHeadline } from '@fendles/core/dates/dayWording'
import { AppText } from '@fendles/design'
import { useTheme } from '@fendles/design/theme/useTheme'
import { useFontScale } from '@fendles/design/type/fontScale'
import { MAX_FONT_SIZE_MULTIPLIER } from '@fendles/design/type/typeScale'
import { textStyles } from '@fendles/design/type/typography'
import { useWindowDimensions, View } from 'react-native'

/**
 * The longest date needs a window of this width, in points at normal text size. Narrower windows show a short
 * weekday.
 */
const MIN_WIDTH_FOR_WEEKDAY = 350

type Props = { now: Date; zone: string }

export function HomeMastheadTitle({ now, zone }: Props) {
  const { tertiary } = useTheme().color
  const room = useWindowDimensions().width / useFontScale()
  return (
    <View>
      <AppText
        color={tertiary}
        maxFontSizeMultiplier={MAX_FONT_SIZE_MULTIPLIER}
        style={textStyles.countEyebrow}
      >
        TODAY
      </AppText>
      <AppText type="title" role="heading" aria-level={1}>
        {keepDayWithMonth(mastheadHeadline(now, zone, { short: room < MIN_WIDTH_FOR_WEEKDAY }))}
      </AppText>
    </View>
  )
}

/** If the date doesn't fit on one line, keep the day and month together: "Fri," above "Dec 25". */
const keepDayWithMonth = (date: string) => date.replace(/ (?=\d)/, '\u00A0')
