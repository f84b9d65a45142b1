import type { FlashListRef } from '@shopify/flash-list'
import { type RefObject, useEffect, useEffectEvent, useSyncExternalStore } from 'react'
import { useReducedMotion } from 'react-native-reanimated'
import { landedTask } from '../../capture/quick-add/task/landedTask'
import { useNearestFrame } from '../../frame/chrome/frameChrome'
import { useFrameInsets } from '../../frame/chrome/useFrameInsets'
import type { TaskItem } from './taskItems'

/** Scrolls to a task that was just made for this list, unless one sees it already. */
export function useLandedTask(
  list: RefObject<FlashListRef<TaskItem> | null>,
  { items, isInFront }: { items: readonly TaskItem[]; isInFront: boolean },
): void {
  const taskId = useSyncExternalStore(landedTask.subscribe, landedTask.get)
  const isAwaited = isInFront && taskId !== null
  const index = isAwaited ? items.findIndex((item) => isOfTask(item, taskId)) : -1
  const frame = useNearestFrame()
  const { top: covered, bottom } = useFrameInsets()
  const isReduced = useReducedMotion()

  const show = useEffectEvent(async () => {
    landedTask.set(null)
    const { current } = list
    if (!current) return
    /** How far the list would scroll to have the task in its middle. Null if one sees it. */
    const missing = (): number | null => {
      const row = current.getLayout(index)
      if (!row) return null
      const { height } = current.getWindowSize()
      const top = current.getFirstItemOffset() + row.y - current.getAbsoluteLastScrollOffset()
      const isInView = top >= covered && top + row.height <= height - bottom
      return isInView ? null : top - (height - row.height) / 2
    }
    if (missing() === null) return
    const animated = !isReduced
    frame.guided.set(true)
    await current.scrollToIndex({ index, viewPosition: 0.5, animated })
    // That ends at the last row, and leaves it behind the tab bar.
    const rest = missing()
    if (rest === null) return
    frame.guided.set(true)
    current.scrollToOffset({ offset: current.getAbsoluteLastScrollOffset() + rest, animated })
  })
  useEffect(() => {
    if (index !== -1) void show()
  }, [index])
}

function isOfTask(item: TaskItem, taskId: string): boolean {
  return item.kind === 'row' && item.entry.row.task.id === taskId
}
