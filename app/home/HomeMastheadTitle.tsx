import { mastheadHeadline } from '@fendles/core/dates/dayWords'
import { AppText } from '@fendles/design'
import { useTheme } from '@fendles/design/theme/useTheme'
import { textStyles } from '@fendles/design/type/typography'
import { View } from 'react-native'

type Props = { now: Date; tz: string }

export function HomeMastheadTitle({ now, tz }: Props) {
  const { tertiary } = useTheme().color
  return (
    <View>
      <AppText color={tertiary} style={textStyles.countEyebrow}>
        TODAY
      </AppText>
      <AppText type="title" role="heading" aria-level={1}>
        {mastheadHeadline(now, tz)}
      </AppText>
    </View>
  )
}
