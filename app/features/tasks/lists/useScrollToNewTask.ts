import { guideFrame, useNearestFrame } from '@fendles/app/base/frame/chrome/frameChrome'
import { useFrameInsets } from '@fendles/app/base/frame/chrome/useFrameInsets'
import { justCreatedTask } from '@fendles/app/parts/tasks/justCreatedTask'
import type { TaskItem } from '@fendles/app/parts/tasks/taskItems'
import type { ThingId } from '@fendles/core/ids/recordId'
import { useReducedMotion } from '@fendles/design/motion/useReducedMotion'
import type { FlashListRef } from '@shopify/flash-list'
import { type RefObject, useEffect, useEffectEvent, useSyncExternalStore } from 'react'

/** The list has stopped scrolling if it hasn't moved for this long. */
const SETTLE_MS = 150

export function useScrollToNewTask(
  list: RefObject<FlashListRef<TaskItem> | null>,
  { items, isInFront }: { items: readonly TaskItem[]; isInFront: boolean },
): void {
  const taskId = useSyncExternalStore(justCreatedTask.subscribe, justCreatedTask.get)
  const isAwaited = isInFront && taskId !== null
  const index = isAwaited ? items.findIndex((item) => isOfTask(item, taskId)) : -1
  const frame = useNearestFrame()
  const insets = useFrameInsets()
  const isReduced = useReducedMotion()

  const show = useEffectEvent(async () => {
    justCreatedTask.set(null)
    const { current } = list
    if (!current) return
    /** Null if the task is already visible. */
    const distanceToMiddle = (): number | null => {
      const row = current.getLayout(index)
      if (!row) return null
      const { height } = current.getWindowSize()
      const top = current.getFirstItemOffset() + row.y - current.getAbsoluteLastScrollOffset()
      const isInView = top >= insets.top && top + row.height <= height - insets.bottom
      return isInView ? null : top - (height - row.height) / 2
    }
    if (distanceToMiddle() === null) return
    const animated = !isReduced
    await guideFrame(frame, async () => {
      await current.scrollToIndex({ index, viewPosition: 0.5, animated })
      await waitUntilSettled(current)
      // `scrollToIndex` stops at the end of the list, where the tab bar can still cover the last row.
      const rest = distanceToMiddle()
      if (rest === null) return
      current.scrollToOffset({ offset: current.getAbsoluteLastScrollOffset() + rest, animated })
      await waitUntilSettled(current)
    })
  })
  useEffect(() => {
    if (index !== -1) void show()
  }, [index])
}

function isOfTask(item: TaskItem, taskId: ThingId): boolean {
  return item.kind === 'row' && item.entry.row.task.id === taskId
}

/** Polls, because no event is sent if the list didn't need to scroll. */
async function waitUntilSettled(list: FlashListRef<TaskItem>): Promise<void> {
  let offset: number
  do {
    offset = list.getAbsoluteLastScrollOffset()
    await new Promise((resolve) => setTimeout(resolve, SETTLE_MS))
  } while (list.getAbsoluteLastScrollOffset() !== offset)
}
