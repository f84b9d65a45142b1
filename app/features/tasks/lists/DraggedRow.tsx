import { screenColumn } from '@fendles/app/base/frame/chrome/screenColumn'
import { HandleGrip } from '@fendles/app/parts/lists/ReorderHandle'
import { TaskRow } from '@fendles/app/parts/tasks/TaskRow'
import { untouchable } from '@fendles/design/motion/untouchable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, radius } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import Animated, { type SharedValue, useAnimatedStyle } from 'react-native-reanimated'
import type { RowDrag } from './useRowDrag'

type Props = { drag: RowDrag; offset: SharedValue<number> }

export function DraggedRow({ drag: { item, top, dropAt }, offset }: Props) {
  const { color, card, sheet } = useTheme()
  const following = useAnimatedStyle(() => ({ transform: [{ translateY: offset.get() }] }))
  return (
    <View {...untouchable} style={StyleSheet.absoluteFill}>
      {dropAt !== null && (
        <View style={[styles.column, { top: dropAt - LINE / 2 }]}>
          <View style={[styles.line, { backgroundColor: color.accent }]} />
        </View>
      )}
      <Animated.View style={[styles.column, { top }, following]}>
        <View style={[styles.row, sheet.shadow, { backgroundColor: card.opaque }]}>
          <TaskRow entry={item.entry} last end={<HandleGrip />} />
        </View>
      </Animated.View>
    </View>
  )
}

const LINE = 3

const styles = StyleSheet.create({
  column: { ...screenColumn, position: 'absolute', paddingHorizontal: layout.gutter },
  line: { height: LINE, borderRadius: LINE / 2 },
  row: { paddingHorizontal: layout.cardPadding, borderRadius: radius.lg },
})
