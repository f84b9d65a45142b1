import type { FlashListRef } from '@shopify/flash-list'
import { type RefObject, useEffect, useEffectEvent, useSyncExternalStore } from 'react'
import { useReducedMotion } from 'react-native-reanimated'
import { landedTask } from '../../capture/quick-add/task/landedTask'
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
  const { top: chrome, bottom } = useFrameInsets()
  const isReduced = useReducedMotion()

  const show = useEffectEvent(() => {
    landedTask.set(null)
    const { current } = list
    const row = current?.getLayout(index)
    if (!current || !row) return
    const top = current.getFirstItemOffset() + row.y - current.getAbsoluteLastScrollOffset()
    const isInView = top >= chrome && top + row.height <= current.getWindowSize().height - bottom
    if (!isInView) {
      void current.scrollToIndex({ index, viewPosition: 0.5, animated: !isReduced })
    }
  })
  useEffect(() => {
    if (index !== -1) show()
  }, [index])
}

function isOfTask(item: TaskItem, taskId: string): boolean {
  return item.kind === 'row' && item.entry.row.task.id === taskId
}
