import { startWithCapital } from '@fendles/core/values/startWithCapital'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { DayText } from './DayText'
import type { PlacedSegment } from './dayLayout'
import { NowLine } from './NowLine'
import { foldWording } from './quietHours'
import { type HourHeights, usePushDown } from './useStretch'

type Props = {
  fold: Extract<PlacedSegment, { kind: 'fold' }>
  heights: HourHeights
  gutter: number
  holdsNow: boolean
  /** The day has finished loading, so these hours really are empty. */
  isRead: boolean
  onOpen(): void
}

/** Empty hours in the morning or at night, folded into one row. */
export function FoldedHours({ fold, heights, gutter, holdsNow, isRead, onOpen }: Props) {
  const { tertiary } = useTheme().color
  const pushed = usePushDown(heights, fold.hoursAbove)
  const wording = foldWording(fold)
  return (
    <Animated.View style={[styles.fold, { top: fold.y, height: fold.height }, pushed]}>
      <PlainPressable
        target="row"
        aria-label={isRead ? `${startWithCapital(wording)}. Open it` : 'More hours. Open them'}
        onPress={onOpen}
        testID={`fold-${fold.quietPeriod}`}
        style={[styles.row, holdsNow && styles.aboveNow, { marginLeft: gutter }]}
      >
        {isRead && (
          <DayText kind="fold" color={tertiary}>
            {wording}
          </DayText>
        )}
        {!holdsNow && <View style={[styles.dashes, { borderColor: tertiary }]} />}
      </PlainPressable>
      {holdsNow && <NowLine top={fold.height / 2} left={gutter} />}
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  fold: { position: 'absolute', left: 0, right: 0 },
  row: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s2,
    paddingLeft: space.s1,
  },
  // Moves the text above the line for the current time, which replaces the dashes.
  aboveNow: { alignItems: 'flex-start', top: -2 },
  dashes: { flex: 1, height: 0, borderTopWidth: 1, borderStyle: 'dashed', opacity: 0.6 },
})
