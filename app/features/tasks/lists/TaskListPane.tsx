import { FrameList } from '@fendles/app/base/frame/chrome/FrameList'
import { screenColumn } from '@fendles/app/base/frame/chrome/screenColumn'
import { HandleGrip, ReorderHandle } from '@fendles/app/parts/lists/ReorderHandle'
import { TaskRow } from '@fendles/app/parts/tasks/TaskRow'
import { type TaskItem, taskItems } from '@fendles/app/parts/tasks/taskItems'
import { useUnfolded } from '@fendles/app/parts/tasks/unfolded'
import type { Checklists } from '@fendles/core/tasks/checklists/checklistLines'
import type { TaskList } from '@fendles/core/tasks/lists/taskList'
import { EmptyState } from '@fendles/design'
import { TasksKindIcon } from '@fendles/design/glyphs/icons'
import { untouchable } from '@fendles/design/motion/untouchable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, radius } from '@fendles/design/tokens'
import type { FlashListRef } from '@shopify/flash-list'
import type { RefObject } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated, { type SharedValue, useAnimatedStyle } from 'react-native-reanimated'
import { TaskListItem } from './TaskListItem'
import { type RowDrag, useRowDrag } from './useRowDrag'
import { useScrollToNewTask } from './useScrollToNewTask'

type Props = {
  list: TaskList
  /** Without the filter by fendle. */
  wholeList(): TaskList
  checklists: Checklists | null
  todayKey: string
  zone: string
  isInFront: boolean
  testID: string
  ref: RefObject<FlashListRef<TaskItem> | null>
}

export function TaskListPane(props: Props) {
  const { list, wholeList, checklists, todayKey, zone, isInFront, ref, testID } = props
  const unfolded = useUnfolded()
  const itemsOf = (tasks: TaskList) => taskItems(tasks, { checklists, unfolded, todayKey, zone })
  const items = itemsOf(list)
  const wholeItems = () => itemsOf(wholeList())
  const { drag, offset, hasHandle, handleOf } = useRowDrag(ref, { items, wholeItems })
  const liftedKey = drag?.item.key
  useScrollToNewTask(ref, { items, isInFront })
  return (
    <View style={styles.pane}>
      <FrameList
        ref={ref}
        isInFront={isInFront}
        testID={testID}
        data={items}
        keyExtractor={({ key }) => key}
        getItemType={(item) => itemTypeOf(item, hasHandle(item))}
        renderRow={(item) => {
          const handle = handleOf(item)
          return (
            <TaskListItem
              item={item}
              isLifted={item.key === liftedKey}
              end={handle && <ReorderHandle {...handle} />}
            />
          )
        }}
        foot={
          items.length === 0 && list.emptyLine !== null ? (
            <EmptyState glyph={TasksKindIcon} headline={list.emptyLine} />
          ) : undefined
        }
      />
      {drag && <DraggedRow drag={drag} offset={offset} />}
    </View>
  )
}

/**
 * Items with the same layout have the same type. When a row scrolls out of view, the list reuses it
 * for another item of that type, and only has to change the texts. This function must be fast,
 * because the list calls it for thousands of items per frame.
 */
function itemTypeOf(item: TaskItem, hasHandle: boolean): string {
  if (item.kind !== 'row') return item.kind
  const { row, shownLines } = item.entry
  return `${row.checklist !== null} ${row.kind === 'suggestion'} ${hasHandle} ${shownLines.length}`
}

type DraggedRowProps = { drag: RowDrag; offset: SharedValue<number> }

function DraggedRow({ drag: { item, top, dropAt }, offset }: DraggedRowProps) {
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
        <View
          style={[
            styles.row,
            sheet.shadow,
            // As wide as the missing border of the card, so that the text doesn't move when the row is lifted.
            { backgroundColor: card.opaque, marginHorizontal: card.borderWidth },
          ]}
        >
          <TaskRow entry={item.entry} last end={<HandleGrip />} />
        </View>
      </Animated.View>
    </View>
  )
}

const LINE = 3

const styles = StyleSheet.create({
  pane: { flex: 1 },
  column: { ...screenColumn, position: 'absolute', paddingHorizontal: layout.gutter },
  line: { height: LINE, borderRadius: LINE / 2 },
  row: { paddingHorizontal: layout.cardPadding, borderRadius: radius.lg },
})
