import { TickMark } from '@fendles/design/controls/TickMark'
import { useTheme } from '@fendles/design/theme/useTheme'
import { radius } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'

export const TICK_BOX = 26

/** Only shows the tick; the element around it handles presses. */
export function TickBox({ isTicked, subject }: { isTicked: boolean; subject: string }) {
  const { accent, tertiary } = useTheme().color
  const paint = isTicked
    ? { backgroundColor: accent, borderColor: accent }
    : { borderColor: tertiary }
  return (
    <View style={[styles.box, paint]}>
      <TickMark checked={isTicked} subject={subject} />
    </View>
  )
}

const styles = StyleSheet.create({
  box: {
    width: TICK_BOX,
    height: TICK_BOX,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1.5,
    borderRadius: radius.sm,
  },
})
